/*
 * Draws photos off the main thread, answering undefined on failure.
 */
import { drawPhoto } from './drawPhoto'

addEventListener('message', async ({ data }: MessageEvent<Parameters<typeof drawPhoto>>) =>
  postMessage(await drawPhoto(...data).catch(() => undefined)),
)
