import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { type ListRow, useListDamaged } from '#page/lib/api/stored-list.ts';

/** Says why a list that the backend keeps may be shorter than it was. */
export function DamageNotice({ list }: { list: ListRow }) {
  const { t } = useTranslation();
  return useListDamaged(list) && <Callout tone="warning" title={t('backend.list_damaged')} className="mb-2" />;
}
