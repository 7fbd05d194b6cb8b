let stop = () => {}

/**
 * Plays a sound, and stops the one before. Resolves when it ends or is stopped. `onTime` gets the seconds played so
 * far.
 */
export async function play(source: string | Blob, onTime?: (played: number) => void): Promise<void> {
  stop()
  const url = typeof source === 'string' ? source : URL.createObjectURL(source)
  const audio = new Audio(url)
  let end = () => {}
  const ended = new Promise<void>(resolve => {
    end = () => {
      audio.pause()
      resolve()
    }
  })
  audio.onended = stop = end
  audio.ontimeupdate = () => onTime?.(audio.currentTime)
  try {
    await Promise.race([audio.play(), ended])
    // The connection may break while it plays.
    audio.onerror = end
    await ended
  } finally {
    if (url !== source) URL.revokeObjectURL(url)
  }
}

export const stopPlaying = () => stop()
