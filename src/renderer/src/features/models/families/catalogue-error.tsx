import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';

/** Stands above a list that lacks models because the catalogue could not be read. */
export function CatalogueError() {
  const { error, refetch } = useModelCatalogue();
  return error && <ReadError error={error} onRetry={refetch} />;
}

/** What a list shows in place of the rows that it could not read. */
export function ReadError({ title, error, onRetry }: { title?: string; error: unknown; onRetry: () => unknown }) {
  const { t } = useTranslation();
  return (
    <SettingsActionError
      asRow
      title={title ?? t('modelSettings.failed')}
      detail={describeError(error)}
      action={<RetryButton onClick={onRetry} />}
    />
  );
}
