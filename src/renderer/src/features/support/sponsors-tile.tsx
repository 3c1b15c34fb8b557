/*
 * Lists the sponsors by tier, or a dashed placeholder when there are none, and ends with links for
 * becoming one. sponsorGroups settles the order and leaves out empty tiers; a group whose tier is
 * null is drawn without a heading. Names serve as React keys, so they must differ within a group.
 * The logos have an empty alt text because the name stands right beside them.
 */
import { Gem, Plus } from 'lucide-react';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { ExternalLink } from '#page/components/external-link.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { type Sponsor, sponsorGroups, SPONSORS } from './sponsors.ts';

/** Who pays for the work, and how to become one of them. */
export function SponsorsTile({ sponsors = SPONSORS }: { sponsors?: readonly Sponsor[] }) {
  const { t } = useTranslation();
  // Either part of the configuration may lack an address; the links below then receive undefined
  // or another empty value as their href. The row that holds them is hidden by its empty:hidden
  // class if nothing is rendered inside.
  const { repository, donations } = outsideAddresses;
  // Joins the path straight onto the repository's home address, so the path has to begin with a
  // slash. Without a repository the result is falsy and no broken address is built.
  const below = (path: string) => repository && `${repository.home}${path}`;
  return (
    <section aria-labelledby="sponsors" className="grid grid-cols-[minmax(0,1fr)] gap-4 rounded-lg border bg-card p-5">
      <div className="grid gap-1">
        <h2 id="sponsors" className="flex items-center gap-1.5 font-medium">
          <Gem aria-hidden className="text-icon-muted" />
          {t('support.sponsors_title')}
        </h2>
        <p className="text-muted-foreground">
          {t(sponsors.length > 0 ? 'support.sponsors_lead' : 'support.sponsors_empty_title')}
        </p>
      </div>
      {sponsors.length === 0 && (
        <div
          aria-hidden
          className="flex h-16 w-48 max-w-full items-center justify-center gap-2 rounded-lg border border-dashed text-muted-foreground"
        >
          <Plus />
          {t('support.sponsors_empty_desc')}
        </div>
      )}
      {sponsorGroups(sponsors).map(({ tier, sponsors: ofTier }) => (
        <div key={tier} className="grid gap-2">
          {tier && <h3 className="text-xs text-muted-foreground">{t(`support.sponsors_tier_${tier}`)}</h3>}
          <div className="flex flex-wrap gap-2">
            {ofTier.map(({ name, logoUrl, url }) => (
              <ExternalLink key={name} href={url} showIcon={false}>
                <img src={logoUrl} alt="" loading="lazy" className="h-4 w-auto" />
                {name}
              </ExternalLink>
            ))}
          </div>
        </div>
      ))}
      <div className="-mx-2.5 flex flex-wrap gap-x-2 empty:hidden">
        <ExternalLink href={donations.sponsorship?.url} variant="ghost" showIcon={false}>
          {donations.sponsorship?.name}
        </ExternalLink>
        <ExternalLink href={below('/issues/new?template=sponsor.yml')} variant="ghost" showIcon={false}>
          {t('support.sponsors_become')}
        </ExternalLink>
        <ExternalLink href={below('/blob/main/SPONSORS.md')} variant="ghost" showIcon={false}>
          {t('support.sponsors_learn_more')}
        </ExternalLink>
      </div>
    </section>
  );
}
