import { useEffect } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';

/** Gives the host the words of its tray menu, again whenever the language changes. */
export function useTrayLabels(): void {
  const { t } = useTranslation();
  useEffect(() => {
    const labels = {
      show: t('nav.open_app'),
      start: t('transcriptions.capture'),
      stop: t('clone.stop_recording'),
      settings: t('nav.settings'),
      exit: t('nav.quit'),
    };
    // A host without a tray refuses them.
    getBridge()
      ?.capture.labels(labels)
      .catch(() => undefined);
  }, [t]);
}
