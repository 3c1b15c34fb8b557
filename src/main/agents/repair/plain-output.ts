import { valueIn } from '#shared/utils/parse-record.ts';
import { readSound } from '#shared/utils/stored.ts';
import { agentEvent } from '../agent-event.ts';
import { readRefusal } from '../provider-refusal.ts';

/**
 * The output of a program that writes for people: passed on as it comes. Only a line that begins as an event waits for its
 * end: that is how such a program tells what its provider has refused.
 */
export class PlainOutput {
  #event = '';
  #lineBegins = true;

  add(text: string): string {
    let shown = '';
    for (const piece of text.split(/(?<=\n)/)) {
      if (this.#event || (this.#lineBegins && piece.startsWith('{'))) {
        this.#event += piece;
        if (piece.endsWith('\n')) shown += this.end();
      } else shown += piece;
      if (piece) this.#lineBegins = piece.endsWith('\n');
    }
    return shown;
  }

  end(): string {
    const line = this.#event;
    this.#event = '';
    const told = line && valueIn(line);
    const refusal = told ? readRefusal(readSound(agentEvent, told)) : undefined;
    return refusal ? `${refusal.message}\n` : line;
  }
}
