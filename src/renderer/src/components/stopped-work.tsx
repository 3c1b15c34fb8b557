import { useEffect, useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { keepCounting, type RunningWork } from '#page/lib/backend/running-work.ts';
import { Callout } from './ui/callout.tsx';

/** For a question before something that ends the backend: says what this would cut off, as it is now. */
export function StoppedWork() {
  const { t } = useTranslation();
  const [{ count, unknown }, setWork] = useState<RunningWork>({ count: 0, unknown: false });
  useEffect(() => keepCounting(setWork), []);
  if (count === 0 && !unknown) return null;
  return (
    <Callout
      tone="warning"
      title={count > 0 ? t('update.restart_confirm', { count }) : t('update.restart_confirm_unknown')}
    />
  );
}
