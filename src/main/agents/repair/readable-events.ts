/** One longer than that is shown as it is. */
const MAX_LINE = 64_000_000;

const record = (value: unknown) => (typeof value === 'object' && value !== null ? { ...value } : {}) as Fields;
type Fields = Record<string, unknown>;

/** Makes what a person can read of the events that a program writes, one a line. */
export class ReadableEvents {
  #line = '';
  /** The last words, to which more may be added. */
  #said = '';
  #midLine = false;

  add(text: string): string {
    if (!text.includes('\n')) {
      this.#line += text;
      return this.#line.length > MAX_LINE ? this.end() : '';
    }
    const lines = (this.#line + text).split('\n');
    this.#line = lines.pop()!;
    return lines.map((line) => this.#read(line.replace(/\r$/, ''))).join('');
  }

  end(): string {
    const line = this.#line;
    this.#line = '';
    return this.#read(line);
  }

  #read(line: string): string {
    if (line.trim() === '') return '';
    let event: Fields;
    try {
      event = record(JSON.parse(line));
    } catch {
      return this.#whole(line);
    }
    const delta = event['delta'] ?? record(event['assistantMessageEvent'])['delta'];
    if (typeof delta === 'string') {
      this.#said = this.#midLine ? this.#said + delta : delta;
      this.#midLine = true;
      return delta;
    }
    const text = [...new Set(textsOf(event))].join('\n');
    // Programs close with the last message, or tell one whole that came in parts.
    if (text !== '' && text.trim() === this.#said.trim()) return this.#whole('');
    return text === '' ? '' : this.#whole((this.#said = text));
  }

  #whole(text: string): string {
    const start = this.#midLine ? '\n' : '';
    this.#midLine = false;
    return start + (text && `${text}\n`);
  }
}

function textsOf(event: Fields): string[] {
  const part = record(event['part']);
  const message = record(event['message']);
  const said = message['role'] === 'user' ? [] : contentTexts(message['content']);
  const texts = [event['result'], event['text'], part['text'], ...said].filter(
    (text): text is string => typeof text === 'string' && text.trim() !== '',
  );
  if (texts.length > 0) return texts;
  const { tool } = part;
  return String(event['type']).includes('tool') && typeof tool === 'string' && tool ? [`› ${tool}`] : [];
}

function contentTexts(content: unknown): unknown[] {
  if (!Array.isArray(content)) return [content];
  return content
    .map(record)
    .flatMap(({ type, text, name }) => [text, type === 'tool_use' && `› ${typeof name === 'string' ? name : 'tool'}`]);
}
