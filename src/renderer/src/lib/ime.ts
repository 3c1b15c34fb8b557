/** Some input methods send this key code in place of the composing flag. */
const PROCESSED_KEY = 229;

type KeyEvent = Pick<KeyboardEvent, 'isComposing' | 'keyCode'>;

/** Whether a key press belongs to the writing of a character, and so neither submits nor selects anything. */
export function isImeComposing(event: KeyEvent | { nativeEvent: KeyEvent }): boolean {
  const native = 'nativeEvent' in event ? event.nativeEvent : event;
  return native.isComposing || native.keyCode === PROCESSED_KEY;
}
