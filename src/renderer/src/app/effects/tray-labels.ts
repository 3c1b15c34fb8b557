import { useEffect } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useNativeShortcut } from '#page/lib/dictation/native-shortcut.ts';
import { formatShortcut } from '#page/lib/dictation/shortcut-text.ts';

/** Gives the host the words of its tray menu, again whenever the language or the dictation key changes. */
export function TrayLabels(): null {
  const { t } = useTranslation();
  const { data: { accelerator } = {} } = useNativeShortcut();
  useEffect(() => {
    const withKeys = (label: string) => (accelerator ? `${label}  ${formatShortcut(accelerator)}` : label);
    const labels = {
      show: t('nav.open_app'),
      start: withKeys(t('transcriptions.capture')),
      stop: withKeys(t('clone.stop_recording')),
      settings: t('nav.settings'),
      exit: t('nav.quit'),
    };
    // A host without a tray refuses them.
    getBridge()
      ?.capture.labels(labels)
      .catch(() => undefined);
  }, [t, accelerator]);
  return null;
}
