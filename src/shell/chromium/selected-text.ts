import type { Session } from './pipe.ts';

/** Runs in one document: what is selected in it, or the frame inside it that has the focus. */
const SELECTED = `(() => {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused?.matches('iframe, frame') ? focused : String(getSelection());
})()`;

/** What a person has selected where the focus is, in whatever frame of the page that may be. */
export async function selectedText(page: Session, frameId: string): Promise<string> {
  // A world of our own: the site's scripts have no say in it.
  const { executionContextId: contextId } = await page.send('Page.createIsolatedWorld', { frameId });
  const { result } = await page.send('Runtime.evaluate', { expression: SELECTED, contextId });
  if (!result.objectId) return String(result.value);
  const { node } = await page.send('DOM.describeNode', { objectId: result.objectId });
  if (!node.frameId) return '';

  // A frame of another site is a conversation of its own.
  const { targetInfos } = await page.browser.send('Target.getTargets');
  if (!targetInfos.some(({ targetId }) => targetId === node.frameId)) return selectedText(page, node.frameId);
  const frame = await page.attach(node.frameId);
  try {
    return await selectedText(frame, node.frameId);
  } finally {
    page.browser.send('Target.detachFromTarget', { sessionId: frame.id }).catch(() => {});
  }
}
