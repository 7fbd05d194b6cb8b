import { watch } from 'vue'
import { appVisible, isNative } from './system'

/** Records sound with the microphone, one recording at a time. */

export interface Recording {
  file: File
  /** Seconds. */
  duration: number
}

/** The formats to record in, with their file extensions. All phones can play the first, but not all can record it. */
const formats = { 'audio/mp4;codecs=mp4a.40.2': 'm4a', 'audio/mp4': 'm4a', 'audio/webm': 'webm' }

/** Counts starts and ends, since a recording may be cancelled while it still waits for permission. */
let session = 0
let running: { recorder: MediaRecorder; ended: Promise<Recording> } | undefined

/**
 * Starts recording. Throws an error with a text for the user if there is no microphone. `onInterrupted` is called when
 * the phone takes the microphone away: for a call, or when the app goes to the background.
 */
export async function startRecording(onInterrupted = () => {}) {
  cancelRecording()
  const ownSession = session
  let stream: MediaStream
  try {
    stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  } catch (error) {
    const denied = (error as Error).name === 'NotAllowedError'
    throw new Error(denied ? '没有麦克风权限，请在系统设置中开启' : '无法使用麦克风', { cause: error })
  }
  const [microphone] = stream.getAudioTracks()
  const release = () => microphone!.stop()
  if (ownSession !== session) return release()
  const [type, extension] = Object.entries(formats).find(([type]) => MediaRecorder.isTypeSupported(type)) ?? ['', '']
  const recorder = new MediaRecorder(stream, { mimeType: type })
  // Unlike the phone's clock, it never jumps.
  const startedAt = performance.now()
  microphone!.onended = microphone!.onmute = onInterrupted
  // Phones don't let apps record in the background.
  const stopWatching = isNative ? watch(appVisible, onInterrupted) : undefined
  const ended = new Promise<Recording>(resolve => {
    recorder.ondataavailable = ({ data }) => {
      release()
      stopWatching?.()
      const file = new File([data], `${Date.now()}.${extension}`, { type: type.split(';')[0]! })
      resolve({ file, duration: (performance.now() - startedAt) / 1000 })
    }
  })
  recorder.start()
  running = { recorder, ended }
}

/** Ends the recording and returns it, also if a call has ended it before. */
export async function stopRecording(): Promise<Recording | undefined> {
  session++
  const stopped = running
  running = undefined
  if (stopped?.recorder.state === 'recording') stopped.recorder.stop()
  return stopped?.ended
}

/** Ends and discards the recording, if any. */
export const cancelRecording = () => void stopRecording()
