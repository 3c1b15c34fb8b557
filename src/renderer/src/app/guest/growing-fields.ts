import { measureInMirror } from '#page/lib/text/textarea-mirror.ts';

/** Makes fields as high as their words, for browsers to which the style that asks for it means nothing. */
export function growFields(): void {
  const widths = new WeakMap<Element, number>();
  const fit = (field: HTMLTextAreaElement) => {
    const width = field.clientWidth;
    if (width === 0 || !field.classList.contains('field-sizing-content')) return;
    widths.set(field, width);
    const end = field.value.length;
    const height = measureInMirror(field, end, end, (last) => last.parentElement!.offsetHeight);
    field.style.height = `${height + field.offsetHeight - field.clientHeight}px`;
  };
  // Also tells when a field appears. Another height alone is the person's own doing.
  const sizes = new ResizeObserver((changes) => {
    const turned = changes.map(({ target }) => target as HTMLTextAreaElement);
    // Within the observer's own turn, another size would count as a fault of the page.
    requestAnimationFrame(() => {
      for (const field of turned) if (widths.get(field) !== field.clientWidth) fit(field);
    });
  });
  const changed = (field: HTMLTextAreaElement) => {
    fit(field);
    sizes.observe(field);
  };

  const { prototype } = HTMLTextAreaElement;
  const value = Object.getOwnPropertyDescriptor(prototype, 'value')!;
  Object.defineProperty(prototype, 'value', {
    ...value,
    set(this: HTMLTextAreaElement, text: string) {
      value.set!.call(this, text);
      changed(this);
    },
  });
  addEventListener('input', ({ target }) => target instanceof HTMLTextAreaElement && changed(target), true);
}
