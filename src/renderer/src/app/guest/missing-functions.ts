import { growFields } from './growing-fields.ts';
import { provide } from './provide.ts';

const IDLE_MS = 200;

function caretPositionFromPoint(x: number, y: number): Pick<CaretPosition, 'offset' | 'offsetNode'> | null {
  const range = document.caretRangeFromPoint(x, y);
  return range && { offsetNode: range.startContainer, offset: range.startOffset };
}

/** Safari and Firefox got these years after the application's own browser. The studio uses them as if they were everywhere. */
export function provideMissingFunctions(): void {
  provide(URL, 'parse', (url: string, base?: string) => (URL.canParse(url, base) ? new URL(url, base) : null));
  provide(window, 'requestIdleCallback', (run: () => void) => setTimeout(run, IDLE_MS));
  provide(window, 'cancelIdleCallback', (timer: number) => clearTimeout(timer));
  provide(document, 'caretPositionFromPoint', caretPositionFromPoint);
  if (!CSS.supports('field-sizing', 'content')) growFields();
}
