import { valueIn } from '#shared/utils/parse-record.ts';
import { readSound } from '#shared/utils/stored.ts';
import { type AgentEvent, agentEvent } from '../agent-event.ts';
import { readRefusal } from '../provider-refusal.ts';

/** One longer than that is shown as it is. */
const MAX_LINE = 64_000_000;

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
    return line && this.#read(line);
  }

  #read(line: string): string {
    if (line.trim() === '') return '';
    const told = valueIn(line);
    if (told === undefined) return this.#whole(line);
    const event = readSound(agentEvent, told);
    const refusal = readRefusal(event)?.message;
    const delta = event.delta ?? event.assistantMessageEvent.delta;
    if (delta !== undefined) {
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

function textsOf({ type, text, result, part, message, error }: AgentEvent): string[] {
  const said = message.role === 'user' ? [] : message.content.flatMap(textsIn);
  const texts = [result, text, part.text, ...said].filter((words) => words !== undefined && words.trim() !== '');
  if (texts.length > 0) return texts as string[];
  if (type === 'error')
    return [typeof error === 'object' ? (error.data.message ?? error.message ?? '') : (error ?? '')];
  return type?.includes('tool') && part.tool ? [`› ${part.tool}`] : [];
}

const textsIn = ({ type, text, name = 'tool' }: AgentEvent['message']['content'][number]) => [
  text,
  type === 'tool_use' ? `› ${name}` : undefined,
];
