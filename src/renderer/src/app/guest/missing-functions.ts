import { growFields } from './growing-fields.ts';
import { provide } from './provide.ts';

const IDLE_MS = 200;

function caretPositionFromPoint(x: number, y: number): Pick<CaretPosition, 'offset' | 'offsetNode'> | null {
  const range = document.caretRangeFromPoint(x, y);
  return range && { offsetNode: range.startContainer, offset: range.startOffset };
}

async function* chunksOf(this: ReadableStream<unknown>): AsyncGenerator<unknown> {
  const reader = this.getReader();
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) yield next.value;
  } finally {
    // Of a broken stream the loop has heard already.
    await reader.cancel().catch(() => {});
  }
}

/** Safari and Firefox got these years after the application's own browser. The studio uses them as if they were everywhere. */
export function provideMissingFunctions(): void {
  provide(URL, 'parse', (url: string, base?: string) => (URL.canParse(url, base) ? new URL(url, base) : null));
  provide(ReadableStream.prototype, Symbol.asyncIterator, chunksOf);
  provide(window, 'requestIdleCallback', (run: () => void) => setTimeout(run, IDLE_MS));
  provide(window, 'cancelIdleCallback', (timer: number) => clearTimeout(timer));
  provide(document, 'caretPositionFromPoint', caretPositionFromPoint);
  if (!CSS.supports('field-sizing', 'content')) growFields();
}
