/** Keeps the end of a text that may grow without limit. */
export class NewestText {
  readonly #most: number;
  #text = '';

  constructor(most: number) {
    this.#most = most;
  }

  add(text: string): void {
    this.#text += text;
    // Not with every piece: each cut copies all that stays.
    if (this.#text.length > 2 * this.#most) this.#text = newest(this.#text, this.#most);
  }

  get text(): string {
    return (this.#text = newest(this.#text, this.#most));
  }

  clear(): void {
    this.#text = '';
  }
}

function newest(text: string, most: number): string {
  if (text.length <= most) return text;
  const end = text.slice(-most);
  // The second half of a character says nothing alone.
  return /^[\uDC00-\uDFFF]/.test(end) ? end.slice(1) : end;
}
