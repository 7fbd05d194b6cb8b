import { watch } from 'vue'
import { inFront, onPhone } from './system'

/** The phone's one recorder. */

export interface Recording {
  file: File
  /** Seconds. */
  duration: number
}

/** What every phone can play, first. */
const formats = { 'audio/mp4;codecs=mp4a.40.2': 'm4a', 'audio/mp4': 'm4a', 'audio/webm': 'webm' }

/** Counts the starts and ends: a start that waits for the user's leave may be over before it begins. */
let turn = 0
let running: { recorder: MediaRecorder; since: number; ended: Promise<Recording> } | undefined

/**
 * Starts to record. Throws an error with a text for the user when there is no microphone to use. `taken` is called when
 * the phone takes it away, for a call: nothing that is said from then on would be heard.
 */
export async function startRecording(taken = () => {}) {
  cancelRecording()
  const mine = turn
  let sound: MediaStream
  try {
    sound = await navigator.mediaDevices.getUserMedia({ audio: true })
  } catch (error) {
    const denied = (error as Error).name === 'NotAllowedError'
    throw new Error(denied ? '没有麦克风权限，请在系统设置中开启' : '无法使用麦克风', { cause: error })
  }
  const [microphone] = sound.getAudioTracks()
  const release = () => microphone!.stop()
  if (mine !== turn) return release()
  const [type, extension] = Object.entries(formats).find(([type]) => MediaRecorder.isTypeSupported(type)) ?? ['', '']
  const recorder = new MediaRecorder(sound, { mimeType: type })
  // Unlike the phone's clock it is never set.
  const since = performance.now()
  microphone!.onended = microphone!.onmute = taken
  // A phone lets nobody listen from behind another app.
  const forget = onPhone ? watch(inFront, taken) : undefined
  const ended = new Promise<Recording>(resolve => {
    recorder.ondataavailable = ({ data }) => {
      release()
      forget?.()
      const file = new File([data], `${Date.now()}.${extension}`, { type: type.split(';')[0]! })
      resolve({ file, duration: (performance.now() - since) / 1000 })
    }
  })
  recorder.start()
  running = { recorder, since, ended }
}

/** Ends the recording and hands it over. A call may have ended it before; what was said until then is kept. */
export async function stopRecording(): Promise<Recording | undefined> {
  turn++
  const stopped = running
  running = undefined
  if (stopped?.recorder.state === 'recording') stopped.recorder.stop()
  return stopped?.ended
}

/** Ends the recording, if one runs, and forgets it. */
export const cancelRecording = () => void stopRecording()
