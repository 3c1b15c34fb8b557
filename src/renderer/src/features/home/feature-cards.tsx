/*
 * Draws the home page's links into the workspaces: a row of large cards, each picturing what is
 * brought in and the sound that comes out, and below it a grid of small ones. Both rows come from
 * constant tables and pass through `hasPage`, so a workspace without a page gets no card.
 * `FeatureCard` draws both sizes and tells them apart by whether it was given children.
 */
import { ArrowRight, Play } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { workspaceHues } from '#page/lib/pages/workspace-hues.ts';
import { HomeFeatureIcon } from './feature-icon.tsx';
import { SpeechWave } from './speech-wave.tsx';

/**
 * The texts are translation keys, looked up when a card is drawn, so the tables can stand outside
 * the components.
 */
interface Feature {
  path: WorkspaceAddress;
  label: PlainKey;
  description: PlainKey;
}

/**
 * Shared by the clip and the wave of the clone card, which must stay equal for the two to show the
 * same bars.
 */
const CLONED = 1;

/**
 * The width equals that of the slot which holds the `brought` picture in a card. Its 18 bars over
 * 54 pixels leave 3 pixels for each.
 */
const Clip = () => <SpeechWave voice={CLONED} bars={18} className="w-[54px]" />;
/**
 * Three lines of text, drawn as thin bars at full, four fifths and half width in the current text
 * colour.
 */
const Words = () => (
  <span className="grid w-full gap-2.5 *:h-0.5 *:bg-current">
    <span />
    <span className="w-4/5" />
    <span className="w-1/2" />
  </span>
);
/**
 * A frame with a play sign. At the slot's width of 54 pixels the ratio of 3 to 2 makes it 36
 * pixels high.
 */
const Film = () => (
  <span className="grid aspect-3/2 w-full place-items-center rounded-md border-2 border-current">
    <Play className="solid" />
  </span>
);

/** What somebody brings, and how what comes of it sounds. A cloned voice begins with the very bars of its clip. */
const PRIMARY: readonly (Feature & { brought: ReactNode; voice: number })[] = [
  { path: '/clone', label: 'nav.clone', description: 'clone.reference_hint', brought: <Clip />, voice: CLONED },
  {
    path: '/design',
    label: 'designWorkspace.title',
    description: 'homeUi.design',
    brought: <Words />,
    voice: 2.2,
  },
  { path: '/dub', label: 'dubWorkspace.title', description: 'homeUi.dub', brought: <Film />, voice: 3.7 },
];

/**
 * These have neither `brought` nor `voice`, so they are drawn without children, as small cards.
 */
const SECONDARY: readonly Feature[] = [
  { path: '/stories', label: 'nav.stories', description: 'homeUi.stories' },
  { path: '/audiobook', label: 'audiobook.title', description: 'homeUi.audiobook' },
  { path: '/gallery', label: 'nav.gallery', description: 'gallery.subtitle' },
  { path: '/transcriptions', label: 'nav.transcribe', description: 'homeUi.transcribe' },
  { path: '/workflows', label: 'workflows.title', description: 'workflows.description' },
  { path: '/tools', label: 'tools.title', description: 'tools.desc' },
];

/**
 * Shared so that the columns of both rows line up: three from a container width of 34rem, and one
 * below that. It goes by the container, not the window.
 */
const grid = 'grid gap-x-4 @min-[34rem]:grid-cols-3';

/**
 * The workspace's hue is passed down as the CSS variable `--hue`, and the icon's colour under the
 * pointer or focus is mixed from it, with a lighter tone in the dark theme.
 */
function FeatureCard({ path, label, description, children }: Feature & { children?: ReactNode }) {
  const { t } = useTranslation();
  // Even a null child would count as large, so a small card must be given no children at all.
  // Large cards have a background and a lasting arrow; in small ones the arrow appears under the
  // pointer or with the focus.
  const large = children !== undefined;
  return (
    <PageLink
      to={path}
      data-route={path}
      className={cn(
        'group/card flex min-w-0 flex-col rounded-lg border p-4 transition-colors hover:bg-muted focus-visible:bg-muted',
        large ? 'bg-card' : 'border-transparent py-3',
      )}
      style={{ '--hue': workspaceHues[path] } as CSSProperties}
    >
      {children}
      <span className="flex items-start gap-3">
        <span className="mt-1 text-icon-muted transition-[color,scale] group-hover/card:scale-108 group-hover/card:text-[oklch(0.55_0.16_var(--hue))] group-focus-visible/card:scale-108 group-focus-visible/card:text-[oklch(0.55_0.16_var(--hue))] dark:group-hover/card:text-[oklch(0.78_0.12_var(--hue))] dark:group-focus-visible/card:text-[oklch(0.78_0.12_var(--hue))]">
          <HomeFeatureIcon path={path} />
        </span>
        <span className="grid min-w-0 flex-1">
          <span className="flex items-center justify-between gap-2">
            <span className={cn('font-semibold', large && 'text-base')}>{t(label)}</span>
            <ArrowRight
              aria-hidden
              className={cn(
                'turns text-icon-muted',
                !large && 'opacity-0 group-hover/card:opacity-100 group-focus-visible/card:opacity-100',
              )}
            />
          </span>
          <span className={cn('text-pretty text-muted-foreground', !large && 'text-xs')}>{t(description)}</span>
        </span>
      </span>
    </PageLink>
  );
}

/** The ways into the studio, each with what it does in a few words. */
export function FeatureCards() {
  // In the first row `brought` and `voice` are taken out of each entry before the rest is spread,
  // since they go into the card's children. The two side waves are positioned absolutely against
  // that row, so they take up none of its columns.
  const { hasPage } = usePages();
  return (
    <>
      <div className={cn(grid, 'relative gap-y-4')}>
        <SideWave className="end-full [mask:linear-gradient(to_left,black,transparent)]" />
        {PRIMARY.filter(({ path }) => hasPage(path)).map(({ brought, voice, ...feature }) => (
          <FeatureCard key={feature.path} {...feature}>
            <span dir="ltr" className="mb-3 flex items-center">
              <span className="flex w-[54px] shrink-0 text-muted-foreground">{brought}</span>
              <span className="ms-auto w-[calc(100%-6rem)] text-primary">
                <SpeechWave voice={voice} />
              </span>
            </span>
          </FeatureCard>
        ))}
        <SideWave className="start-full [mask:linear-gradient(to_right,black,transparent)]" />
      </div>
      <div className={cn(grid, 'mt-2')}>
        {SECONDARY.filter(({ path }) => hasPage(path)).map((feature) => (
          <FeatureCard key={feature.path} {...feature} />
        ))}
      </div>
    </>
  );
}

/** The same sound goes on outside of the cards, where there is room for it. */
const SideWave = ({ className }: { className: string }) => (
  <span
    aria-hidden
    className={cn(
      'pointer-events-none absolute top-[17px] hidden w-[calc((100cqw-var(--column))/2)] px-2 text-muted-foreground opacity-15 @min-[84rem]:block',
      className,
    )}
  >
    <SpeechWave voice={5.1} bars={240} className="max-w-none" />
  </span>
);
