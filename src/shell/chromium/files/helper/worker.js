/* global chrome */
// Runs in the browser for the host, which opens windows by calling `chrome.windows` here and adds `report`.

/** A change comes as many events, and the first of them may still tell the state before it. */
const SETTLED_MS = 40;
const settling = new Map();
chrome.windows.onBoundsChanged.addListener(({ id }) => {
  clearTimeout(settling.get(id));
  const timer = setTimeout(() => {
    settling.delete(id);
    chrome.windows.get(id).then(
      ({ state, width, height }) => globalThis.report?.(JSON.stringify({ id, state, width, height })),
      () => {}, // Closed meanwhile.
    );
  }, SETTLED_MS);
  settling.set(id, timer);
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
