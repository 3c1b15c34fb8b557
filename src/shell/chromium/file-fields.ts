import type { FileField } from '../port.ts';
import type { Session } from './pipe.ts';

const DESCRIBE = `function () {
  return { label: this.ariaLabel ?? '', accept: this.accept, multiple: this.multiple };
}`;

/**
 * Answers the page's fields for files by `ask`, and fills in what it gives. Where it rejects, the browser's own dialog
 * opens. That one is the last resort: it has no language but those that were installed with the browser, and may take a
 * double click on a file for "Cancel".
 */
export async function serveFileFields(page: Session, ask: (field: FileField) => Promise<string[]>): Promise<void> {
  const intercept = (enabled: boolean) => page.send('Page.setInterceptFileChooserDialog', { enabled });
  let asking = false;

  async function serve(backendNodeId: number) {
    const { object } = await page.send('DOM.resolveNode', { backendNodeId });
    const { objectId } = object;
    const call = (functionDeclaration: string) =>
      page.send('Runtime.callFunctionOn', { objectId, functionDeclaration, returnByValue: true, userGesture: true });
    const field = (await call(DESCRIBE)).result.value as FileField;
    const files = await ask(field).catch(() => undefined);
    if (!files) {
      await intercept(false);
      await call('function () { this.showPicker(); }').finally(() => intercept(true));
    } else if (files.length > 0) await page.send('DOM.setFileInputFiles', { files, objectId });
    await page.send('Runtime.releaseObject', { objectId });
  }

  page.on('Page.fileChooserOpened', ({ backendNodeId }) => {
    // A second click comes before the dialog has covered the button.
    if (asking || backendNodeId === undefined) return;
    asking = true;
    serve(backendNodeId)
      // The page has gone meanwhile.
      .catch(() => {})
      .finally(() => (asking = false));
  });
  await intercept(true);
}
