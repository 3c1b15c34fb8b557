/** What a manuscript says in brackets, besides its text. Nothing else in brackets is markup. */
export const VOICE_TOKEN = /\[voice:([^[\]]*)\]/g;
export const PAUSE_TOKEN = /\[\s*pause(?:\s+(\d+(?:\.\d+)?)(?:\s*(ms|s))?)?\s*\]/gi;
export const READING_TAG = /\[(\/?)(slow|fast|emphasis|spell)\]/gi;
export const EMOTION_TOKEN = /\[emotion:([^[\]]*)\]/gi;

/** The text before each token with that token, and at last the rest without one. */
export function* cutAt(text: string, token: RegExp): Generator<[before: string, token: RegExpExecArray | null]> {
  let from = 0;
  for (const match of text.matchAll(token)) {
    yield [text.slice(from, match.index), match];
    from = match.index + match[0].length;
  }
  yield [text.slice(from), null];
}
