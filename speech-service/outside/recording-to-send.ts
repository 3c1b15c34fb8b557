import { openAsBlob } from 'node:fs';
import { readFile, rm, stat } from 'node:fs/promises';
import { convertMedia } from '../media/media.ts';

/** Servers on the web take 25 MB at most: five minutes as they are, and more than an hour and a half in this form. */
const MOST_BYTES = 24e6;
const SMALL = '-map_metadata -1 -ac 1 -ar 16000 -c:a libmp3lame -b:a 32k -f mp3'.split(' ');

/** The content of a WAV file. A long one is made as small as speech can be that is still understood as well. */
export async function recordingToSend(path: string, signal: AbortSignal): Promise<File> {
  if ((await stat(path)).size > MOST_BYTES) {
    const small = `${path}.mp3`;
    try {
      await convertMedia(small, { inputs: [path], output: SMALL, signal });
      return new File([await readFile(small)], 'recording.mp3');
    } catch {
      // Not every ffmpeg writes this format, and a server of one's own may take anything.
      signal.throwIfAborted();
    } finally {
      await rm(small, { force: true });
    }
  }
  return new File([await openAsBlob(path)], 'recording.wav');
}
