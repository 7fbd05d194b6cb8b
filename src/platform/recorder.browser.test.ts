/*
 * Records with the browser's own media functions: one recording is stopped and played, another is
 * cancelled while it starts.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { play } from './player'
import { cancelRecording, startRecording, stopRecording } from './recorder'

const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

test('records a sound that plays', async () => {
  await startRecording()
  await pause(1200)
  const recording = (await stopRecording())!
  // With 0 digits, a difference below 0.5 passes: 0.7 to 1.7 seconds.
  expect(recording.duration).toBeCloseTo(1.2, 0)
  expect(recording.file.name).toMatch(/\.(m4a|webm)$/)

  // Browsers make no sound before the first tap.
  await userEvent.click(document.body)
  const times: number[] = []
  await play(recording.file, played => times.push(played))
  expect(Math.max(...times)).toBeGreaterThan(0.8)
})

test('a recording cancelled before it has begun never starts', async () => {
  const starting = startRecording()
  // `startRecording` still waits for the microphone here. The cancel raises `session`, so the
  // start releases the microphone and leaves `running` unset.
  cancelRecording()
  await starting
  expect(await stopRecording()).toBeUndefined()
})
