/*
 * Lays out the support page from top to bottom: a greeting, the donation card, links to the
 * repository and community, the sponsors and the ways of contact. Addresses come from the shared
 * configuration and from contactLinks, and what has none is left out. Nothing is passed between
 * the sections, as each reads what it needs by itself.
 */
import { AtSign, Globe, Lightbulb, Mail, MessagesSquare, ShieldAlert, Star } from 'lucide-react';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { ExternalLink } from '#page/components/external-link.tsx';
import { ReportBug } from '#page/components/report/report-bug.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { contactLinks } from '#page/lib/contact-links.ts';
import { Giving } from './giving.tsx';
import { SponsorsTile } from './sponsors-tile.tsx';

/** How to help the people who make the application, and how to reach them. */
export function SupportSettings() {
  const { t } = useTranslation();
  // The group of other ways appears when at least one of the two is set, so one of its links may
  // still get an undefined href.
  const { repository, community } = outsideAddresses;
  return (
    <>
      <header className="grid justify-items-center gap-2 pt-2 text-center">
        <img src="/icon.png" alt="" className="size-25" />
        <h2 className="mt-2 text-xl font-semibold text-balance">{t('donate.hero_title')}</h2>
        <p className="max-w-prose text-muted-foreground">{t('donate.footer')}</p>
      </header>
      <Giving />
      {(repository || community) && (
        <div role="group" aria-labelledby="support-others" className="flex flex-wrap items-center gap-2">
          <h2 id="support-others" className="me-auto w-full font-medium @md/settings:w-auto">
            {t('support.other_ways')}
          </h2>
          <ExternalLink href={repository?.home} showIcon={false}>
            <Star aria-hidden />
            {t('support.star_github')}
          </ExternalLink>
          <ExternalLink href={community} showIcon={false}>
            <MessagesSquare aria-hidden />
            {t('support.join_discord')}
          </ExternalLink>
        </div>
      )}
      <SponsorsTile />
      <Contact />
    </>
  );
}

/**
 * Each entry holds a key of contactLinks, a translation key and an icon, in the order of display.
 * The const assertion keeps the keys literal, so that links[name] and t(label) are checked by
 * type; a new channel needs its key in contactLinks too.
 */
const CHANNELS = [
  ['issues', 'contact.feature_cta', Lightbulb],
  ['community', 'contact.community_cta', MessagesSquare],
  ['socialProfile', 'contact.follow_cta', AtSign],
  ['security', 'contact.security_cta', ShieldAlert],
  ['email', 'contact.email', Mail],
  ['website', 'contact.website', Globe],
] as const;

/**
 * Lists the configured channels beside the button for reporting a bug. The heading's tabIndex of
 * -1 lets code move focus to it while the Tab key passes it by.
 */
function Contact() {
  const { t } = useTranslation();
  const links = contactLinks();
  // A channel without an address drops out here, so the list has no gaps.
  const channels = CHANNELS.filter(([name]) => links[name]);
  // With no channel left the whole card goes, ReportBug included.
  if (channels.length === 0) return null;
  return (
    <section
      aria-labelledby="contact-channels"
      className="grid grid-cols-[minmax(0,1fr)] gap-3 rounded-lg border bg-card p-5"
    >
      <div className="flex min-h-8 flex-wrap items-center justify-between gap-2">
        <h2 id="contact-channels" tabIndex={-1} className="font-medium">
          {t('contact.channels_label')}
        </h2>
        <ReportBug />
      </div>
      <ul className="-mx-2.5 grid grid-cols-[repeat(auto-fill,minmax(min(17rem,100%),1fr))] gap-1">
        {channels.map(([name, label, Icon]) => (
          <li key={name}>
            <ExternalLink href={links[name]} variant="ghost" showIcon={false}>
              <Icon aria-hidden />
              {t(label)}
            </ExternalLink>
          </li>
        ))}
      </ul>
    </section>
  );
}
