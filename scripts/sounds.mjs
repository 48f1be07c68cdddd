/**
 * Makes the sound files under public/sounds anew: `node scripts/sounds.mjs`. Needs espeak-ng and ffmpeg, which nothing
 * else does, so the files are kept with the code.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, rmSync } from 'node:fs'

const FOLDER = 'public/sounds'
const SPOKEN = `${FOLDER}/numbers`
const MP3 = [
  '-ac', '1', '-ar', '22050', '-codec:a', 'libmp3lame', '-b:a', '32k', '-map_metadata', '-1', '-write_xing', '0',
  '-id3v2_version', '0', '-y',
]

const quietly = { stdio: ['ignore', 'ignore', 'inherit'] }
const ffmpeg = (...options) => execFileSync('ffmpeg', ['-loglevel', 'error', ...options], quietly)

/** A tone of two seconds at most: its frequencies, one after the other, each fading out. */
function tone(name, frequencies, seconds, volume) {
  const inputs = frequencies.flatMap((frequency) => [
    '-f', 'lavfi', '-i', `sine=frequency=${frequency}:duration=${seconds}:sample_rate=22050`,
  ])
  const faded = frequencies.map((_, index) =>
    `[${index}]volume=${volume},afade=t=in:d=0.003,afade=t=out:st=${seconds / 2}:d=${seconds / 2}[t${index}]`)
  const joined = `${frequencies.map((_, index) => `[t${index}]`).join('')}concat=n=${frequencies.length}:v=0:a=1`
  ffmpeg(...inputs, '-filter_complex', `${faded.join(';')};${joined}`, ...MP3, `${FOLDER}/${name}.mp3`)
}

/** Silence before and after a word would hold up the next one. */
function speak(name, words) {
  const raw = `${SPOKEN}/spoken.wav`
  execFileSync('espeak-ng', ['-v', 'en-us', '-s', '175', '-a', '180', '-w', raw, words], quietly)
  const trim = 'silenceremove=start_periods=1:start_threshold=-45dB,areverse'
  ffmpeg('-i', raw, '-af', `${trim},${trim}`, ...MP3, `${SPOKEN}/${name}.mp3`)
  rmSync(raw)
}

mkdirSync(SPOKEN, { recursive: true })
tone('click', [1800], 0.02, 2)
tone('scan', [2100], 0.14, 4)
tone('alert', [420, 310], 0.2, 5)
tone('endOfList', [1175, 784], 0.12, 4)
tone('notification', [880, 1175, 1568], 0.16, 4)

const numbers = Array.from({ length: 101 }, (_, number) => number)
const hundreds = [200, 300, 400, 500, 600, 700, 800, 900]
const thousands = Array.from({ length: 10 }, (_, index) => (index + 1) * 1000)
for (const number of [...numbers, ...hundreds, ...thousands]) speak(number, String(number))
speak('thousand', 'thousand')
speak('OVER', 'over')
