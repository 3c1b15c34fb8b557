import { useRef, useState } from 'react';

/** Runs the actions of one setting, one at a time, and knows how the last one went. */
export function useSettingsAction() {
  const pending = useRef(false);
  const attempts = useRef(0);
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState<number | null>(null);
  const [saved, setSaved] = useState(false);

  /** What comes while another runs is dropped. With `notify` false a success isn't announced as saved. */
  async function run(work: () => Promise<unknown>, notify = true): Promise<void> {
    if (pending.current) return;
    pending.current = true;
    const attempt = ++attempts.current;
    setBusy(true);
    setFailed(null);
    setSaved(false);
    try {
      await work();
      setSaved(notify);
    } catch {
      setFailed(attempt);
    } finally {
      pending.current = false;
      setBusy(false);
    }
  }

  return {
    busy,
    error: failed !== null,
    saved,
    run,
    /** For when the user edits what was saved. */
    reset: () => setSaved(false),
    /** Takes back only the failure that this drawing shows, never a newer one. */
    clearError: () => setFailed((current) => (current === failed ? null : current)),
  };
}
