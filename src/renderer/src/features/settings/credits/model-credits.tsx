/*
 * Renders the list of model credits as a settings section. Each entry becomes a list item with a
 * link to the model, a link to its terms, the authors and, where there are any, a notice and
 * related sources. Names and authors are wrapped in bdi, so that their Latin text keeps its order
 * within a right-to-left interface.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { modelCredits, type ModelCredit } from './credits.ts';

/** Who made the models, and under which terms they may be used. */
export function ModelCredits() {
  const { t } = useTranslation();
  // The credit's name serves as its key, and its fields are spread as props, so a new field in
  // ModelCredit reaches Credit without a change here.
  return (
    <SettingsSection title={t('about.model_credits')} icon={<Info />}>
      <SettingsNote>{t('about.model_credits_hint')}</SettingsNote>
      <ul className="divide-y">
        {modelCredits().map((credit) => (
          <Credit key={credit.name} {...credit} />
        ))}
      </ul>
    </SettingsSection>
  );
}

/**
 * A credit without related sources gets an empty list, so the length test below needs no check for
 * undefined, and the whole line with its caption is left out.
 */
function Credit({ name, authors, url, notice, terms, licence, related = [] }: ModelCredit) {
  const { t } = useTranslation();
  // The notice is marked as English and left-to-right whatever the interface language, because it
  // is shown word for word and not translated.
  return (
    <li className="grid gap-1 px-4 py-3 text-xs text-muted-foreground">
      <div className="flex flex-wrap items-baseline justify-between gap-x-6">
        <Link href={url} className="text-sm font-medium text-foreground">
          {name}
        </Link>
        <Link href={terms}>{joinFacts([t('about.model_terms'), licence])}</Link>
      </div>
      <p>
        <bdi>{authors}</bdi>
      </p>
      {notice && (
        <p lang="en" dir="ltr">
          {notice}
        </p>
      )}
      {related.length > 0 && (
        <p className="flex flex-wrap gap-x-3">
          {t('about.model_related_sources')}
          {related.map((source) => (
            <Link key={source.name} href={source.url}>
              {source.name}
            </Link>
          ))}
        </p>
      )}
    </li>
  );
}

/** In a running text; the host hands it to the user's browser. */
const Link = ({ href, className, children }: { href: string; className?: string; children: ReactNode }) => (
  <a
    href={href}
    target="_blank"
    rel="noopener noreferrer"
    className={`rounded-sm underline underline-offset-3 hover:text-foreground ${className ?? ''}`}
  >
    <bdi>{children}</bdi>
  </a>
);
