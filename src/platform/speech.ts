/** Reads a text aloud, after any texts before it. Phones without a voice stay silent. */
export async function speak(text: string) {
  const { QueueStrategy, TextToSpeech } = await import('@capacitor-community/text-to-speech')
  try {
    await TextToSpeech.speak({ text, lang: 'zh-CN', queueStrategy: QueueStrategy.Add })
  } catch (error) {
    console.warn('not spoken', error)
  }
}
