/*
 * Draws the head of an integration's page: mark, category, name and tagline on one side, the
 * actions on the other. The entry supplies the identity and the setup supplies the tagline and the
 * guide.
 */
import { Blocks, BookOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IntegrationEntry } from '#shared/config/integrations/catalogue.ts';
import { ExternalLink } from '#page/components/external-link.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { IntegrationMark } from '../integration-mark.tsx';
import type { IntegrationSetup } from '../setups/setup.ts';

/**
 * The two slots let a panel add its own state and main action without building the head again.
 * Left out, they render nothing.
 */
interface IntegrationHeroProps {
  entry: IntegrationEntry;
  setup: IntegrationSetup;
  /** Beside the name. */
  status?: ReactNode;
  /** Before the link to the guide. */
  action?: ReactNode;
}

/** Says what the page is about. */
export function IntegrationHero({ entry, setup, status, action }: IntegrationHeroProps) {
  // The tagline is a translation key, not finished text. The category becomes part of a key as
  // well, so a new category needs its text under integrationCatalog.category.
  const { t } = useTranslation();
  // The parts wrap: when the text can't keep its minimum width of 12rem beside the mark and the
  // actions, they move to further lines.
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-3 pt-3 pb-8">
      <IntegrationMark entry={entry} className="size-16 rounded-lg text-xl" />
      <div className="min-w-48 flex-1">
        <p className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <Blocks aria-hidden className="size-3.5" />
          {t(`integrationCatalog.category.${entry.category}`)}
        </p>
        <div className="flex flex-wrap items-center gap-x-3">
          <h2 className="text-xl font-semibold">{entry.name}</h2>
          {status}
        </div>
        <p className="text-muted-foreground">{t(setup.tagline)}</p>
      </div>
      <div className="flex items-center gap-2">
        {action}
        <ExternalLink href={setup.docs} showIcon={false}>
          <BookOpen aria-hidden />
          {t('common.learn_more')}
        </ExternalLink>
      </div>
    </div>
  );
}
