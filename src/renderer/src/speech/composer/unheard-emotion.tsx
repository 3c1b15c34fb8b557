/*
 * Asks the backend how it reads the words for an emotion and warns where it finds no mood in them.
 * The question waits until typing has paused, and blank words are never sent.
 */
import { useQuery } from '@tanstack/react-query';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useDebounced } from '#page/lib/hooks/use-debounced.ts';
import * as toolRoutes from '#shared/wire/routes/tools.ts';

const QUIET_MS = 450;

/** Says so where the words for an emotion change nothing that is heard. */
export function UnheardEmotion({ text }: { text: string }) {
  const { t } = useTranslation();
  const words = text.trim();
  const settled = useDebounced(words, QUIET_MS);
  const { data } = useQuery({
    queryKey: queryKeys.readDirection(settled),
    queryFn: ({ signal }) => apiJson(toolRoutes.direction, { json: { text: settled }, signal }),
    enabled: settled !== '',
  });
  // While `settled` lags behind, the answer belongs to older words; before an answer there is no
  // `data`. Neither case warns.
  const isUnheard = settled === words && data?.taxonomy.moods.length === 0;
  return <FieldWarning>{isUnheard && (data.error ?? t('clone.describe_unmatched', { items: words }))}</FieldWarning>;
}
