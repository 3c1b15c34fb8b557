/*
 * Draws one saved voice as a pressable library row, either a single line or, with `card`, a taller
 * block that adds its age and description. One bundle of voice and callbacks serves both levels:
 * the row reads `voice`, `chosen` and `onChoose` from it, then passes the whole of it on to
 * `VoiceTools`. No state is kept here, so the choice comes in as `chosen` and goes out through
 * `onChoose`.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { speechKinds } from '../speech-kinds.ts';
import { describedVoice } from '../voices/detail-label.ts';
import { besideTools, LibraryRow } from './library-row.tsx';
import { VoiceTools, type VoiceActions } from './voice-tools.tsx';

/** A saved voice in a list beside the page; `card` has room for what it is like. */
export function VoiceRow({ card = false, ...actions }: VoiceActions & { card?: boolean }) {
  const { t, i18n } = useTranslation();
  const { voice, chosen, onChoose } = actions;
  const { name, image_url, created_at, instruct } = voice;
  // `voice` in this table is a translation key, renamed to `kind` so that it doesn't collide with
  // the record `voice` above.
  const { icon: Mark, voice: kind } = speechKinds[voice.kind];
  const age = formatRelative(created_at, i18n.language);
  // Shared by both layouts: the card wraps it in its own flex line, the single line puts it
  // straight into the row.
  const title = (
    <>
      <span dir="auto" className={card ? 'truncate text-base font-semibold' : 'truncate'}>
        {name}
      </span>
      <span title={t(kind)} className="text-icon-muted">
        <Mark aria-hidden className="size-3.5" />
      </span>
    </>
  );
  return (
    <LibraryRow
      chosen={chosen}
      tall={card}
      whose={name}
      aria-label={name}
      title={joinFacts([name, age])}
      className="[--tools:5.25rem]"
      onClick={() => onChoose(voice)}
      tools={<VoiceTools {...actions} />}
    >
      <ProfileAvatar name={name} imageUrl={image_url} className={card ? 'size-9 text-xs' : undefined} />
      {card ? (
        <span className="grid min-w-0 flex-1 grid-cols-[minmax(0,1fr)] font-normal">
          <span className={cn('flex items-center gap-1.5', besideTools)}>{title}</span>
          <span className="text-xs text-muted-foreground">{age}</span>
          <span dir="auto" className="mt-1 line-clamp-3 text-page-start text-muted-foreground first-letter:uppercase">
            {instruct && describedVoice(t, instruct)}
          </span>
        </span>
      ) : (
        title
      )}
    </LibraryRow>
  );
}
