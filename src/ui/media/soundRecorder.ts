/*
 * Takes a recording from the microphone to playback, with the shared `state` deciding what may
 * happen next. `start` leads through `waiting` to `recording`, `stop` to `finished`, or back to
 * `idle` if no sound came. `listen` needs a finished `recording`. `start` and `listen` look at
 * `state` again after waiting, since it may have been reset meanwhile.
 */
import { onScopeDispose, ref, shallowRef } from 'vue'
import { play, stopPlaying } from '@/platform/player'
import { cancelRecording, type Recording, startRecording, stopRecording } from '@/platform/recorder'
import { showToast } from '@/ui/toast'

/** Records up to `maximum` seconds of sound, to play or to record again. */
export function useSoundRecorder(maximum: number) {
  /** `waiting`: the microphone is starting or stopping. */
  const state = ref<'idle' | 'waiting' | 'recording' | 'finished' | 'playing'>('idle')
  /** The time recorded so far, or left to play. */
  const seconds = ref(0)
  const recording = shallowRef<Recording>()
  let timer: ReturnType<typeof setInterval>

  async function start() {
    state.value = 'waiting'
    try {
      await startRecording(stop)
    } catch (error) {
      state.value = 'idle'
      return showToast((error as Error).message)
    }
    // The page may have been closed before the microphone started.
    if (state.value !== 'waiting') return
    state.value = 'recording'
    const startedAt = performance.now()
    timer = setInterval(() => {
      // The cap makes the comparison below exact: with a `maximum` of 60, a tick at 60.04 seconds
      // gives 60.
      seconds.value = Math.min((performance.now() - startedAt) / 1000, maximum)
      if (seconds.value === maximum) void stop()
    }, 100)
  }

  async function stop() {
    // The timer, the recorder and the user may all call this; the first call leaves `recording`
    // before it waits, so later ones end here.
    if (state.value !== 'recording') return
    clearInterval(timer)
    state.value = 'waiting'
    const result = await stopRecording()
    recording.value = result?.file.size ? result : undefined
    seconds.value = recording.value?.duration ?? 0
    state.value = recording.value ? 'finished' : 'idle'
  }

  async function listen() {
    const { file, duration } = recording.value!
    state.value = 'playing'
    await play(file, played => (seconds.value = Math.max(duration - played, 0))).catch(() => showToast('播放失败'))
    if (state.value !== 'playing') return
    seconds.value = duration
    state.value = 'finished'
  }

  function recordAgain() {
    recording.value = undefined
    seconds.value = 0
    // Set before the sound stops, so that a waiting `listen` doesn't go back to `finished`.
    state.value = 'idle'
    stopPlaying()
  }

  onScopeDispose(() => {
    state.value = 'idle'
    clearInterval(timer)
    cancelRecording()
    stopPlaying()
  })

  return { state, seconds, recording, start, stop, listen, again: recordAgain }
}
