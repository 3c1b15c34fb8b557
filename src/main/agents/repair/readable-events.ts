import { readRefusal } from '../provider-refusal.ts';

/** One longer than that is shown as it is. */
const MAX_LINE = 64_000_000;

const record = (value: unknown) => (typeof value === 'object' && value !== null ? { ...value } : {}) as Fields;
type Fields = Record<string, unknown>;

/** Makes what a person can read of the events that a program writes, one a line. */
export class ReadableEvents {
  readonly #plain: boolean;
  #line = '';
  /** The last words, to which more may be added. */
  #said = '';
  #midLine = false;

  /** A program that writes `plain` text tells as an event at most what its provider has refused. */
  constructor({ plain = false } = {}) {
    this.#plain = plain;
  }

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
    return line && this.#read(line);
  }

  #read(line: string): string {
    if (this.#plain && !line.startsWith('{')) return `${line}\n`;
    if (line.trim() === '') return '';
    let event: Fields;
    try {
      event = record(JSON.parse(line));
    } catch {
      return this.#whole(line);
    }
    const refusal = readRefusal(event)?.message;
    if (this.#plain) return `${refusal ?? line}\n`;
    const delta = event['delta'] ?? record(event['assistantMessageEvent'])['delta'];
    if (typeof delta === 'string') {
      this.#said = this.#midLine ? this.#said + delta : delta;
      this.#midLine = true;
      return delta;
    }
    const text = [...new Set(textsOf(event))].join('\n') || (refusal ?? '');
    // Programs close with the last message, or tell one whole that came in parts.
    if (text !== '' && text.trim() === this.#said.trim()) return this.#whole('');
    if (text === '') return '';
    this.#said = text;
    return this.#whole(refusal ?? text);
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
  if (event['type'] === 'error') return errorTexts(event['error']);
  const { tool } = part;
  return String(event['type']).includes('tool') && typeof tool === 'string' && tool ? [`› ${tool}`] : [];
}

function errorTexts(error: unknown): string[] {
  const { data, message } = record(error);
  return [record(data)['message'], message, error].filter((text) => typeof text === 'string').slice(0, 1);
}

function contentTexts(content: unknown): unknown[] {
  if (!Array.isArray(content)) return [content];
  return content
    .map(record)
    .flatMap(({ type, text, name }) => [text, type === 'tool_use' && `› ${typeof name === 'string' ? name : 'tool'}`]);
}
