/*
 * While recording, window listeners take key presses until one makes an accelerator, Escape is
 * pressed or the window loses focus. Each of these ends the recording, which removes the
 * listeners. A lone modifier is waited out.
 */
import { useEffect, useState } from 'react';
import { isPureModifierEvent, keyEventToAccelerator } from '#shared/utils/shortcut-accelerator.ts';

/** Takes the next combination that is pressed, wherever in the window, instead of doing what it does there. */
export function useKeyRecording() {
  const [recording, setRecording] = useState(false);
  const [recorded, setRecorded] = useState('');
  /** The last press had no modifier. */
  const [rejected, setRejected] = useState(false);

  const reset = (next: boolean) => {
    setRecording(next);
    setRecorded('');
    setRejected(false);
  };

  useEffect(() => {
    if (!recording) return;
    const onKeyDown = (event: KeyboardEvent) => {
      event.preventDefault();
      // With the capture phase on the window, this keeps the press from handlers further down,
      // such as a dialog that closes on Escape.
      event.stopImmediatePropagation();
      if (event.key === 'Escape') return reset(false);
      const accelerator = keyEventToAccelerator(event, navigator.platform);
      if (accelerator) {
        // Must come before setRecorded, since reset empties `recorded`; the other way round the
        // combination would be lost.
        reset(false);
        setRecorded(accelerator);
      } else if (!isPureModifierEvent(event)) setRejected(true);
    };
    const stop = () => reset(false);
    window.addEventListener('keydown', onKeyDown, { capture: true });
    window.addEventListener('blur', stop);
    return () => {
      window.removeEventListener('keydown', onKeyDown, { capture: true });
      window.removeEventListener('blur', stop);
    };
  }, [recording]);

  return { recording, recorded, rejected, toggle: () => reset(!recording), clear: () => reset(false) };
}
