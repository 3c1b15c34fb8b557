import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useNarrating } from '#page/lib/longform/longform-session.ts';

/** Says what saved dubs wait for while a story or an audiobook is being made. */
export function StoryBusy({ className }: { className?: string }) {
  const { t } = useTranslation();
  return useNarrating() && <p className={cn('text-muted-foreground', className)}>{t('dubWorkspace.storyBusy')}</p>;
}
