/*
 * Lays out the pairs from `renderFacts` as a list of terms and values, translating the terms here
 * because they arrive as keys while the values are finished text.
 */
import { useTranslation } from '#page/i18n/index.ts';
import type { FinishedBook } from '#shared/wire/narration.ts';
import { renderFacts } from './render-recipe.ts';

/** How a finished book was made. */
export function RenderDetails({ render }: { render: FinishedBook }) {
  const { t } = useTranslation();
  const facts = renderFacts(t, render);
  // Null means that no summary was kept, which is told in words instead of an empty list.
  if (!facts) return <p className="text-xs text-muted-foreground">{t('projects.render_no_details')}</p>;
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1 text-xs">
      {facts.map(([term, value]) => (
        <div key={term} className="contents">
          <dt className="text-muted-foreground">{t(term)}</dt>
          <dd dir="auto" className="wrap-anywhere text-page-start">
            {value}
          </dd>
        </div>
      ))}
    </dl>
  );
}
