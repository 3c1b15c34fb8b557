import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useTranslation } from '#page/i18n/index.ts';
import { lossStore } from '#page/lib/storage/save-trouble.ts';
import { toast } from '#page/lib/toast.ts';

/** Empty lists alone would say that there never was anything. */
export function LostWork() {
  const { t } = useTranslation();
  const lost = useStore(lossStore);
  useEffect(() => {
    if (lost) toast.error(t('app.work_lost'), { id: 'work-lost', description: t('app.work_lost_body'), duration: 0 });
  }, [lost, t]);
  return null;
}
