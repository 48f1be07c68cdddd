/** Why there is no picture: the device has no camera that answers, or the user doesn't let this page use it. */
export class CameraFailure extends Error {
  constructor(readonly reason: 'missing' | 'refused') {
    super(`Camera ${reason}`)
  }
}
