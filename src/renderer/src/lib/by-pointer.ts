let byPointer = true;
window.addEventListener('pointerdown', () => (byPointer = true), true);
window.addEventListener('keydown', () => (byPointer = false), true);
// Screen readers press without a pointer or a key.
window.addEventListener('click', ({ detail }) => (byPointer &&= detail > 0), true);

/** Whether the person has used the pointer last: then they see what has come, and nothing there waits for a key. */
export const isByPointer = (): boolean => byPointer;
