/*
 * Draws a muted line that calls the words a rough draft, followed by a link to the models page,
 * the recommended recogniser and whatever the caller passes as children. The link is drawn only
 * where `hasPage` knows the page, so it can't lead nowhere.
 */
import type { ReactNode } from 'react';
import { RecommendedRecogniser } from '#page/components/models/recommended-recogniser.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';

/**
 * Serves both the `hasPage` check and the link, so the two can't drift apart.
 */
const MODELS_PAGE = '/settings/models/asr';

interface RoughDraftProps {
  /** What else can be done about it. */
  children?: ReactNode;
}

/** Stands beside words that come without a speech-to-text model, and leads to the models. */
export function RoughDraft({ children }: RoughDraftProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  return (
    <div data-slot="rough-draft" className="flex items-center gap-x-3 text-muted-foreground">
      <p className="min-w-0">
        {t('transcriptions.rough_draft')}{' '}
        {hasPage(MODELS_PAGE) && (
          <Button variant="link" render={<PageLink to={MODELS_PAGE} />}>
            {t('transcriptions.better_model')}
          </Button>
        )}
        <RecommendedRecogniser />
      </p>
      {children}
    </div>
  );
}
