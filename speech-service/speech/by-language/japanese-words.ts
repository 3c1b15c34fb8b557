import type { Tokenizer } from 'lindera-wasm-nodejs-ipadic';

export interface Word {
  written: string;
  /** As it is spoken, in katakana; none where the dictionary doesn't know the word. */
  sound?: string | undefined;
  /** What part of speech it is, from the widest class to the narrowest. */
  kinds: readonly string[];
}

interface Token {
  surface: string;
  pronunciation?: string;
  partOfSpeech?: string;
  partOfSpeechSubcategory1?: string;
  partOfSpeechSubcategory2?: string;
}

/** It takes more memory than everything else that speaks, so it is there only once somebody speaks Japanese. */
let dictionary: Promise<Tokenizer> | undefined;

async function open() {
  const { TokenizerBuilder } = await import('lindera-wasm-nodejs-ipadic');
  const builder = new TokenizerBuilder();
  builder.setDictionary('embedded://ipadic');
  builder.setMode('normal');
  builder.setKeepWhitespace(true);
  return builder.build();
}

/** The words of a Japanese text, which has no blanks between them. */
export async function japaneseWords(text: string): Promise<Word[]> {
  const tokens = (await (dictionary ??= open())).tokenize(text) as Token[];
  return tokens.map((token) => ({
    written: token.surface,
    sound: token.pronunciation,
    kinds: [token.partOfSpeech, token.partOfSpeechSubcategory1, token.partOfSpeechSubcategory2].filter(
      (kind) => kind !== undefined,
    ),
  }));
}
