/* global chrome */
// Runs in the browser for the host, which opens windows by calling `chrome.windows` here and adds `report`.

/** A change comes as many events, and the first of them may still tell the state before it. */
const SETTLED_MS = 40;
const settling = new Map();
chrome.windows.onBoundsChanged.addListener(({ id }) => {
  clearTimeout(settling.get(id));
  const tell = async () => {
    settling.delete(id);
    const { state, width, height } = await chrome.windows.get(id);
    globalThis.report?.(JSON.stringify({ id, state, width, height }));
  };
  // A window that has been closed meanwhile has no state to tell.
  settling.set(
    id,
    setTimeout(() => tell().catch(() => {}), SETTLED_MS),
  );
});

// The application is no place for the browser's own offers.
const { services } = chrome.privacy;
for (const offer of [
  'passwordSavingEnabled',
  'translationServiceEnabled',
  'autofillAddressEnabled',
  'autofillCreditCardEnabled',
]) {
  void services[offer]?.set({ value: false });
}
