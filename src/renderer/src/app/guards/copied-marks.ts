import { withoutMarks } from '#shared/utils/held-together.ts';

/** What is copied from the page by hand leaves the invisible marks behind that held it together there. */
export function installCopyGuard(): void {
  window.addEventListener('copy', (event) => {
    const text = getSelection()?.toString() ?? '';
    const plain = withoutMarks(text);
    if (event.defaultPrevented || plain === text) return;
    event.clipboardData?.setData('text/plain', plain);
    event.preventDefault();
  });
}
