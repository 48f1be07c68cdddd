/** Once the browser has shown what stands on the page now. The callback of a frame still comes before its painting. */
export const painted = (): Promise<void> =>
  new Promise((resolve) => { requestAnimationFrame(() => setTimeout(resolve)) })
