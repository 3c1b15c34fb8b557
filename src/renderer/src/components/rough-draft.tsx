import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';

interface RoughDraftProps {
  /** Whose models would understand more. */
  family?: 'asr' | 'dictation';
  /** What else can be done about it. */
  children?: ReactNode;
}

/** Stands beside words that come without a speech-to-text model, and leads to the models. */
export function RoughDraft({ family = 'asr', children }: RoughDraftProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const models = `/settings/models/${family}` as const;
  return (
    <div data-slot="rough-draft" className="flex items-center gap-x-3 text-muted-foreground">
      <p className="min-w-0">
        {t('transcriptions.rough_draft')}{' '}
        {hasPage(models) && (
          <Button variant="link" render={<PageLink to={models} />}>
            {t('transcriptions.better_model')}
          </Button>
        )}
      </p>
      {children}
    </div>
  );
}
