import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useListDamaged } from '#page/lib/api/stored-list.ts';

/** Says why a list that the backend keeps at this address may be shorter than it was. */
export function DamageNotice({ path }: { path: string }) {
  const { t } = useTranslation();
  return useListDamaged(path) && <Callout tone="warning" title={t('backend.list_damaged')} className="mb-2" />;
}
