import { useEffect, useEffectEvent, useState } from 'react';
import { describeError } from '#page/lib/api/api-error.ts';
import { getBridge } from '#page/lib/bridge.ts';
import type { PermissionsState } from '#shared/wire/files.ts';

/** What the system allows. It tells nobody of changes: whoever comes back from its settings has it asked again. */
export function usePermissions() {
  const permissions = getBridge()?.permissions;
  const [state, setState] = useState<PermissionsState>();
  const [failure, setFailure] = useState('');
  const [busy, setBusy] = useState(false);

  async function check() {
    if (!permissions) return;
    setBusy(true);
    setFailure('');
    try {
      setState(await permissions.getState());
    } catch (error) {
      setFailure(describeError(error));
    } finally {
      setBusy(false);
    }
  }

  async function openSettings(kind: 'microphone' | 'accessibility') {
    setFailure('');
    try {
      await permissions?.openSettings(kind);
    } catch (error) {
      setFailure(describeError(error));
    }
  }

  const onShown = useEffectEvent(() => void check());
  useEffect(() => {
    onShown();
    const onFocus = () => onShown();
    window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, []);

  return {
    isKnown: permissions !== undefined,
    state,
    failure,
    busy,
    check,
    openSettings,
    dismissFailure: () => setFailure(''),
  };
}
