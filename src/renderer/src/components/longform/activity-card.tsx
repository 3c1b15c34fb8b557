/*
 * Shows the long-running work that useLongformActivity reports, or nothing when there is none. Its
 * mode picks the icon, the texts and the route back; progress and stopping belong to the activity
 * module, which the card only reads and calls.
 */
import { AudioLines, BookOpen } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { Progress } from '#page/components/ui/progress.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import {
  longformActivityStatus,
  longformRoute,
  stopLongformActivity,
  useLongformActivity,
} from '#page/lib/longform/longform-activity.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';

/** The long work that goes on elsewhere: how far it is, the way back to it, and an end to it. */
export function LongformActivityCard({ className }: { className?: string }) {
  const { t } = useTranslation();
  const activity = useLongformActivity();
  // Stands after both hooks, because React needs the same hooks on each render.
  if (!activity) return null;
  const { mode, title, stage, percent } = activity;
  // Any mode other than 'stories' gets the audiobook icon and texts.
  const story = mode === 'stories';
  const Icon = story ? AudioLines : BookOpen;
  const place = t(story ? 'nav.stories' : 'audiobook.title');
  // While the stage is 'assembling' the bar is full, whatever percent says. An empty title falls
  // back to the untitled text, and bdi keeps a title in another script from reordering the words
  // before it.
  return (
    <section className={cn('grid gap-2', className)}>
      <p className="flex items-center gap-2 font-medium">
        <Icon aria-hidden className="text-icon-muted" />
        <span className="truncate">
          {`${place} · `}
          <bdi>{title || t(story ? 'stories.untitled' : 'audiobook.untitled')}</bdi>
        </span>
      </p>
      <output className="text-muted-foreground tabular-nums">{longformActivityStatus(t, activity)}</output>
      <Progress value={stage === 'assembling' ? 100 : percent} aria-label={place} />
      <div className="flex gap-2">
        <Button variant="outline" size="xs" render={<PageLink to={longformRoute(mode)} />}>
          {t('audiobook.show_progress')}
        </Button>
        <Button variant="ghost" size="xs" onClick={stopLongformActivity}>
          {t('common.stop')}
        </Button>
      </div>
    </section>
  );
}
