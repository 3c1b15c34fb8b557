/*
 * Lists the setup checks that fail, with a count of those that pass and a button to run them
 * again. The items and `checking` come from the parent, and the button is disabled while a check
 * is under way. Each failing item becomes a row that looks up its label and its page by the
 * check's id.
 */
import { RefreshCw, TriangleAlert, Wrench } from 'lucide-react';
import { useId } from 'react';
import type { CallReadinessItem } from '#shared/wire/calls.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { readinessCheck, TELEPHONY_SETUP } from './readiness-checks.ts';

interface ReadinessBannerProps {
  /**
   * Those that pass belong in here too, as the count needs them: with 6 items of which 2 fail, it
   * tells of 4 ready out of 6, above two rows.
   */
  items: readonly CallReadinessItem[];
  checking: boolean;
  onRecheck: () => void;
}

/** What keeps calls from being made, each with the way to where it is set up. Nothing shows once all is there. */
export function ReadinessBanner({ items, checking, onRecheck }: ReadinessBannerProps) {
  const { t } = useTranslation();
  const title = useId();
  const failing = items.filter(({ ok }) => !ok);
  // An empty list ends here as well, so nothing shows as long as no checks are known.
  if (failing.length === 0) return null;
  return (
    <section
      aria-labelledby={title}
      className="grid shrink-0 grid-cols-[auto_minmax(0,1fr)] gap-x-2 gap-y-1 border-b bg-warning-surface py-2.5 ps-4 pe-2"
    >
      <TriangleAlert aria-hidden className="mt-1.5 text-warning-foreground" />
      <div className="flex flex-wrap items-center gap-x-3">
        <h2 id={title} className="font-medium">
          {t('calls.readiness_title')}
        </h2>
        <span className="text-muted-foreground tabular-nums">
          {t('calls.readiness_count', { ready: items.length - failing.length, total: items.length })}
        </span>
        <Button
          variant="ghost"
          size="sm"
          className="ms-auto"
          disabled={checking}
          aria-busy={checking}
          onClick={onRecheck}
        >
          {checking ? <Spinner /> : <RefreshCw aria-hidden />}
          {t('calls.recheck')}
        </Button>
      </div>
      <ul className="col-start-2 flex flex-wrap gap-x-10 gap-y-2 @max-[44rem]/workspace:grid @max-[44rem]/workspace:grid-cols-2 @max-[44rem]/workspace:gap-x-4 @max-[30rem]/workspace:grid-cols-1">
        {failing.map((item) => (
          <FailingCheck key={item.id} {...item} />
        ))}
      </ul>
    </section>
  );
}

function FailingCheck({ id, detail }: CallReadinessItem) {
  const { t } = useTranslation();
  // A row whose page `hasPage` denies still tells what fails, but has no button.
  const { hasPage } = usePages();
  const check = readinessCheck(id);
  // An id without an entry has no text to translate, so it is shown as it stands. Its button leads
  // to the telephony setup, without a part of that page to go to.
  const label = check ? t(check.label) : id;
  const fix = check?.fix ?? TELEPHONY_SETUP;
  return (
    <li className="flex items-center gap-4 @max-[44rem]/workspace:justify-between @max-[44rem]/workspace:gap-2">
      <div className="min-w-0">
        <p>{label}</p>
        {detail && (
          <p dir="auto" className="text-page-start text-xs wrap-anywhere text-muted-foreground">
            {detail}
          </p>
        )}
      </div>
      {hasPage(fix) && (
        <Button
          variant="outline"
          size="sm"
          aria-label={t('calls.fix_item', { item: label })}
          render={<PageLink to={fix} hash={check?.part} />}
        >
          <Wrench aria-hidden />
          {t('calls.fix')}
        </Button>
      )}
    </li>
  );
}
