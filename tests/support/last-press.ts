import type { Locator } from 'playwright-core';

/** Presses a button after which the page goes, perhaps before it has answered that it was pressed. */
export const pressLast = (button: Locator): Promise<void> =>
  button.click().catch((error: Error) => {
    if (!error.message.includes('has been closed')) throw error;
  });
