/** Sentences one after the other, without those that there aren't. Japanese and Chinese leave no blank after theirs. */
export const joinSentences = (sentences: readonly (string | false | null | undefined)[]): string =>
  sentences.reduce<string>((text, sentence) => {
    if (!text || !sentence) return text || sentence || '';
    return text + (/[。！？]$/.test(text) ? '' : ' ') + sentence;
  }, '');
