export interface Control {
  /** Its mark in the document, for as long as it stands there. */
  mark: string;
  role: string;
  name: string;
  /** The same for all rows of a list. */
  kind: string;
}

/** Runs in the page: marks what can be pressed and hasn't been marked yet; what is switched, too, where that is asked. */
export function markControls(withSwitches = false): Control[] {
  const BUTTONS = 'button, summary, [role=button], [role=menuitem], [role=tab][aria-selected=false], [role=combobox]';
  const PRESSED = withSwitches
    ? `${BUTTONS}, [role=switch], [role=checkbox], [role=radio][aria-checked=false]`
    : BUTTONS;
  const found: Control[] = [];
  const kindOf = (element: Element, role: string, name: string): string => {
    const row = element.closest('li, tr, article, [role=listitem], [role=row]');
    const icon = element.querySelector('svg')?.getAttribute('class') ?? '';
    return row
      ? `${row.parentElement!.className} ${row.className} ${role} ${element.className} ${icon}`
      : `${role} ${name}`;
  };
  const counter = globalThis as unknown as { lookedAt?: number };
  for (const element of document.body.querySelectorAll<HTMLElement>(PRESSED)) {
    if (element.dataset['look'] || element.matches(':disabled, [aria-disabled=true], [data-disabled]')) continue;
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    counter.lookedAt = (counter.lookedAt ?? 0) + 1;
    const mark = (element.dataset['look'] = String(counter.lookedAt));
    const name = (element.getAttribute('aria-label') ?? element.textContent).replaceAll(/\s+/g, ' ').trim();
    const role = element.getAttribute('role') ?? element.localName;
    found.push({ mark, role, name: name.slice(0, 100), kind: kindOf(element, role, name) });
  }
  return found;
}

/**
 * Runs in the page: calls every hint up, as the keyboard does, and leaves its text at what it explains. Those of some
 * texts are called up again.
 */
export async function readHints(texts?: readonly string[]): Promise<string[]> {
  const hints: string[] = [];
  const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  for (const element of document.body.querySelectorAll<HTMLElement>('[data-slot=tooltip-trigger]')) {
    const isDue = texts
      ? texts.some((text) => element.textContent.includes(text))
      : element.dataset['hint'] === undefined;
    if (!isDue || !element.checkVisibility()) continue;
    element.focus({ preventScroll: true });
    await drawn();
    const text = [...document.querySelectorAll('[data-slot=tooltip-content]')]
      .map((hint) => hint.textContent)
      .join(' ');
    element.dataset['hint'] = text;
    if (text) hints.push(text);
    element.blur();
  }
  return hints;
}
