/*
 * Shows the dictation shortcut with its state, and lets it be recorded, saved or reset. A key
 * recording yields a candidate, which takes effect only when it is saved through the bridge; the
 * bridge's answer is then kept as the new shortcut state. The action comes from the parent, so its
 * busy state and failure are shared with the other controls that use it.
 */
import { ShortcutKeys } from '#page/components/dictation/shortcut-keys.tsx';
import { Keyboard } from 'lucide-react';
import { useEffect, useState } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { keepShortcut, useNativeShortcut } from '#page/lib/dictation/native-shortcut.ts';
import { tellReason } from '#page/lib/failure/known-reason.ts';
import type { OneAction } from '#page/lib/hooks/use-one-action.ts';
import { DEFAULT_SHORTCUT } from '#shared/utils/shortcut-accelerator.ts';
import { useKeyRecording } from './use-key-recording.ts';

/** The dictation key: what it is, whether it works, and how to choose another one. */
export function ShortcutRow({ action, off }: { action: OneAction; off: boolean }) {
  const { t } = useTranslation();
  const { data: state, isError } = useNativeShortcut();
  const { recording, recorded, rejected, toggle, clear } = useKeyRecording();
  const [pressed, setPressed] = useState('');
  // Subscribes once per mount; what onShortcutPressed returns goes to React as the effect's
  // cleanup. Without a bridge there is no subscription.
  useEffect(() => getBridge()?.capture.onShortcutPressed(setPressed), []);

  const { busy, failure } = action;
  const save = (accelerator: string) =>
    void action.run(async () => {
      // Needs the bridge, so the row may only be rendered where there is one. The recording is
      // cleared after the await: if setShortcut rejects, the recorded keys stay on show and a
      // retry sends them again.
      keepShortcut(await getBridge()!.capture.setShortcut(accelerator));
      clear();
    });

  // The order matters: recording hides everything else, and an inactive shortcut is told before
  // any press is looked at. The press is compared with the current accelerator, so after a change
  // an earlier press no longer counts and the status goes back to pending without a reset.
  const status = () => {
    if (recording) return t(rejected ? 'capture.needs_modifier' : 'capture.press_key');
    if (!state?.active) return t(off ? 'capture.off' : 'demo.dictation_status_warn');
    return t(pressed === state.accelerator ? 'demo.dictation_status_ok' : 'demo.dictation_status_pending');
  };
  return (
    <>
      <SettingsRow
        id="dictation-shortcut"
        title={t('capture.active_shortcut')}
        description={<output>{status()}</output>}
      >
        {!recording &&
          (recorded || state ? (
            <ShortcutKeys accelerator={recorded || state!.accelerator} />
          ) : (
            !isError && t('common.loading')
          ))}
        {recorded && (
          <Button disabled={busy} onClick={() => save(recorded)}>
            {t('common.save')}
          </Button>
        )}
        <Button variant="outline" disabled={busy} onClick={toggle}>
          {!recording && <Keyboard aria-hidden />}
          {t(recording ? 'common.cancel' : 'capture.record_shortcut')}
        </Button>
        <Button
          variant="ghost"
          className="text-muted-foreground hover:text-foreground"
          disabled={busy || recording}
          onClick={() => save(DEFAULT_SHORTCUT)}
        >
          {t('settings.shortcut_reset')}
        </Button>
      </SettingsRow>
      {(failure || isError || state?.error) && (
        <Callout
          asRow
          tone="error"
          title={t('common.error')}
          actions={
            <RetryButton disabled={busy} onClick={() => save(recorded || (state?.accelerator ?? DEFAULT_SHORTCUT))} />
          }
        >
          {failure ? failure.reason : state?.error && tellReason(state.error, state.reason)}
        </Callout>
      )}
    </>
  );
}
