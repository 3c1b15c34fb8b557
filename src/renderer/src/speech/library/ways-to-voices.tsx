/*
 * Draws one link button for each kind that `useSpeechKinds` gives, in that order, with its path,
 * title and icon looked up in `speechKinds`.
 */
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { speechKinds } from '../speech-kinds.ts';
import { useSpeechKinds } from '../use-speech-kinds.ts';

/** Where new voices are made. `compact` leaves the icons alone in a narrow `list`. */
export function WaysToVoices({ compact = false }: { compact?: boolean }) {
  const { t } = useTranslation();
  const { kinds } = useSpeechKinds();
  return (
    <div className={cn('flex gap-2', !compact && 'flex-wrap')}>
      {kinds.map((kind) => {
        const { path, title, icon: Icon } = speechKinds[kind];
        // In a `compact` list narrower than 38rem the words are hidden from sight only: screen
        // readers still get them, and `title` shows them under the pointer.
        return (
          <Button key={kind} variant="outline" size="sm" title={t(title)} render={<PageLink to={path} />}>
            <Icon aria-hidden />
            <span className={compact ? '@max-[38rem]/list:sr-only' : undefined}>{t(title)}</span>
          </Button>
        );
      })}
    </div>
  );
}
