/*
 * Draws the row of people from the contributors config, with core maintainers first and everyone
 * else after them. A core maintainer is an avatar that opens a popover card with links, while any
 * other person is an avatar that links straight to the code host profile and shows the login in a
 * tooltip. Profile addresses are all built by one helper from the login, and the anchors take
 * their props from outsideLink. Nothing is fetched here and no state is kept, so the row changes
 * only with the config and the language.
 */
import { ArrowUpRight, Star } from 'lucide-react';
import type { ReactNode } from 'react';
import github from 'simple-icons/icons/github.svg?raw';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { outsideLink } from '#page/lib/outside-link.ts';
import { outlineOf } from '#page/lib/svg-outline.ts';
import { contributors, type Contributor, type Maintainer } from '#shared/config/contributors.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';

/**
 * Encoding keeps the login a single path segment: "a/b" becomes "a%2Fb" rather than a deeper path.
 * The slash is added here, so codeHost is expected without one at its end.
 */
const profileOf = (login: string) => `${outsideAddresses.codeHost}/${encodeURIComponent(login)}`;

/**
 * Hidden from assistive technology because the link around it already has text. The colour follows
 * that text through fill-current.
 */
const CodeHostMark = () => (
  <svg aria-hidden viewBox="0 0 24 24" className="size-4 fill-current">
    <path d={outlineOf(github)} />
  </svg>
);

/**
 * The label takes the free room, and min-w-0 lets a long one be cut short instead of pushing the
 * detail and the icon out of the row.
 */
function ProfileLink({
  address,
  label,
  detail,
  icon,
}: {
  address: string;
  label: string;
  detail: string;
  /**
   * May be null, as for the social link, and the row then ends with the detail.
   */
  icon: ReactNode;
}) {
  return (
    <a {...outsideLink(address)} className="flex items-center gap-2 rounded-md px-2 py-1.5 hover:bg-muted">
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <span className="text-xs text-muted-foreground">{detail}</span>
      {icon}
    </a>
  );
}

/**
 * The card opens after 120 ms of hovering and closes 250 ms after the pointer leaves, which gives
 * time to move onto it and reach its links. The trigger holds only a picture and a hidden star, so
 * its aria-label has to carry the name and the role.
 */
function CoreMaintainer({ person }: { person: Maintainer }) {
  const { t } = useTranslation();
  // A missing website or social account drops its row, while the code host row is there for
  // everybody. URL.parse gives null for an unreadable address instead of throwing, so a bad
  // website leaves the detail empty and doesn't break the card.
  const { login, name, portrait, creator, website, social } = person;
  const role = t(creator ? 'homeUi.creatorCoreTeam' : 'homeUi.coreTeam');
  return (
    <Popover>
      <PopoverTrigger
        openOnHover
        delay={120}
        closeDelay={250}
        aria-label={`${name}, ${role}`}
        className="relative rounded-full"
      >
        <ProfileAvatar name={name} imageUrl={portrait} className="size-8 text-xs" />
        <Star aria-hidden className="absolute -end-0.5 -bottom-0.5 size-3 fill-icon-muted text-icon-muted" />
      </PopoverTrigger>
      <PopoverContent className="w-72 gap-3 overflow-hidden p-0 pb-2">
        <span aria-hidden className="h-14 bg-primary/15" />
        <div className="-mt-10 grid gap-2 px-4">
          <ProfileAvatar name={name} imageUrl={portrait} className="size-14 text-base ring-4 ring-popover" />
          <div>
            <PopoverTitle className="text-base">{name}</PopoverTitle>
            <p className="text-xs text-muted-foreground">@{login}</p>
            <p className="flex items-center gap-1.5 pt-1">
              <Star aria-hidden className="size-3.5 fill-icon-muted text-icon-muted" />
              {role}
            </p>
          </div>
        </div>
        <div className="grid px-2">
          {website && (
            <ProfileLink
              address={website}
              label={t('homeUi.website')}
              detail={URL.parse(website)?.host ?? ''}
              icon={<ArrowUpRight aria-hidden className="turns" />}
            />
          )}
          <ProfileLink
            address={profileOf(login)}
            label={`@${login}`}
            detail={t('homeUi.follow')}
            icon={<CodeHostMark />}
          />
          {social && (
            <ProfileLink address={social.address} label={social.handle} detail={t('homeUi.follow')} icon={null} />
          )}
        </div>
      </PopoverContent>
    </Popover>
  );
}

/**
 * The login serves as avatar name, accessible name and tooltip text. The trigger is rendered as
 * the anchor itself, so no button ends up wrapped around a link.
 */
const OtherContributor = ({ person: { login, portrait } }: { person: Contributor }) => (
  <Tooltip>
    <TooltipTrigger render={<a {...outsideLink(profileOf(login))} aria-label={login} className="rounded-full" />}>
      <ProfileAvatar name={login} imageUrl={portrait} />
    </TooltipTrigger>
    <TooltipContent>{login}</TooltipContent>
  </Tooltip>
);

/** Who builds the studio. */
export function HomeContributors() {
  // Hooks stay above the early return below, because React needs them to run in the same order on
  // every render.
  const { t } = useTranslation();
  // The order of the config is the order on screen. Logins are the React keys, so each must be
  // unique within its list.
  const { core, others } = contributors;
  const { repository } = outsideAddresses;
  // With both lists empty even the link to all contributors is left out. With people but no
  // repository, only that link is missing.
  if (core.length + others.length === 0) return null;
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {core.map((person) => (
        <CoreMaintainer key={person.login} person={person} />
      ))}
      {others.map((person) => (
        <OtherContributor key={person.login} person={person} />
      ))}
      {repository && (
        <a
          {...outsideLink(`${repository.home}/graphs/contributors`)}
          aria-label={t('homeUi.allContributors')}
          title={t('homeUi.allContributors')}
          className="ms-1.5 rounded-sm font-medium text-muted-foreground hover:text-foreground"
        >
          {t('homeUi.all')}
        </a>
      )}
    </div>
  );
}
