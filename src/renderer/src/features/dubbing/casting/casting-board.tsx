/*
 * Lists the voices as draggable chips above one card per speaker, and renders nothing when there
 * are no speakers. The board owns the list of choices and the speaker being aimed at; the cards
 * report aiming through `onAim` and do the assigning themselves. A card that is left clears the
 * target only if it is still its own, so it can't undo the aim of another card. Closing the
 * section clears the target too.
 */
import { GripVertical } from 'lucide-react';
import { useMemo, useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { StepNumber } from '../sidebar/step-heading.tsx';
import { useCastVoices, useSpeakers } from '../view/line-facts.ts';
import { SpeakerCard } from './speaker-card.tsx';
import { DEFAULT_VOICE, voicesForAll, type VoiceChoice } from './voice-choices.ts';
import { VoiceIcon } from './voice-icon.tsx';

/** Gives each speaker of the film one voice: dragged onto them, or chosen from their menu. */
export function CastingBoard() {
  const { t } = useTranslation();
  const locked = useDubLocked();
  const speakers = useSpeakers();
  // Matched to `speakers` by position, so both lists must keep the same order. A missing entry is
  // passed on as '', the dub's own voice.
  const voices = useCastVoices();
  const { data: profiles } = useProfiles();
  // The saved voices are simply absent until the profiles have loaded; the default and the presets
  // can be chosen before that.
  const choices = useMemo(() => voicesForAll(t, profiles ?? []), [t, profiles]);
  /** Whom a voice is held over. */
  const [target, setTarget] = useState<string | null>(null);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (speakers.length === 0) return null;
  return (
    <DisclosureSection
      icon={<StepNumber step={3} />}
      title={t('dub.cast')}
      meta={speakers.length}
      onToggle={(open) => !open && setTarget(null)}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
        <p className="text-xs text-muted-foreground">{t('dub.casting_drag_hint')}</p>
        <ul
          aria-label={t('dub.casting_voices')}
          className="-mx-1 flex max-h-29 flex-wrap gap-1.5 overflow-y-auto px-1 py-0.5 @max-[40rem]/workspace:max-h-21"
        >
          {choices.map((choice) => (
            <VoiceChip key={choice.value} choice={choice} disabled={locked} />
          ))}
        </ul>
        <ul aria-label={t('dub.cast')} className="grid grid-cols-[repeat(auto-fill,minmax(8.5rem,1fr))] gap-2">
          {speakers.map((speaker, place) => (
            <SpeakerCard
              key={speaker}
              speaker={speaker}
              place={place}
              voice={voices[place] ?? ''}
              choices={choices}
              disabled={locked}
              aimedAt={target === speaker}
              onAim={(aimed) => setTarget((now) => (aimed ? speaker : now === speaker ? null : now))}
            />
          ))}
        </ul>
      </div>
    </DisclosureSection>
  );
}

/**
 * Only starts a drag. It knows nothing of the speakers: the choice travels as plain text, and the
 * card it is dropped on looks it up again.
 */
const VoiceChip = ({ choice, disabled }: { choice: VoiceChoice; disabled: boolean }) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the speakers' menus do the same
  <li
    draggable={!disabled}
    title={choice.label}
    className={cn(
      'flex h-7 max-w-full items-center gap-1 rounded-full border bg-background ps-1 pe-2.5 text-xs select-none',
      disabled ? 'opacity-50' : 'cursor-grab hover:bg-muted',
    )}
    onDragStart={({ dataTransfer }) => {
      // The default choice has the value '', and getData also gives '' when there is no text, so
      // it travels as DEFAULT_VOICE. A preset or a saved voice travels as its own value.
      dataTransfer.setData('text/plain', choice.value || DEFAULT_VOICE);
      dataTransfer.effectAllowed = 'copy';
    }}
  >
    <GripVertical aria-hidden className="-me-0.5 size-3 shrink-0 text-icon-muted" />
    <VoiceIcon choice={choice} />
    <bdi className="truncate">{choice.label}</bdi>
  </li>
);
