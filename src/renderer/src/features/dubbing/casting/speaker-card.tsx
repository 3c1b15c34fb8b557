/*
 * Shows one speaker with the voice they are cast with, and takes a new one by drop or from the
 * menu. Both ways end in `assign`, which accepts only values on offer for this speaker, stores the
 * choice and confirms it with a toast. The card keeps no state: the voice comes back through its
 * props, and the highlight is the parent's, steered by `onAim`.
 */
import { ChevronDown } from 'lucide-react';
import type { DragEvent } from 'react';
import { SpeakerDot } from '#page/components/speaker-dot.tsx';
import { Button } from '#page/components/ui/button.tsx';
import {
  Menu,
  MenuContent,
  MenuGroup,
  MenuLabel,
  MenuRadioGroup,
  MenuRadioItem,
  MenuSeparator,
  MenuTrigger,
} from '#page/components/ui/menu.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { assignDubSpeakerProfile } from '#page/lib/dubbing/line-edits.ts';
import { toast } from '#page/lib/toast.ts';
import { DEFAULT_VOICE, ownVoice, type VoiceChoice } from './voice-choices.ts';
import { VoiceIcon } from './voice-icon.tsx';

interface SpeakerCardProps {
  speaker: string;
  /** In the cast, from 0. */
  place: number;
  /** What the speaker is cast with. */
  voice: string;
  /** What anybody can be cast with, the dub's own voice first. */
  choices: readonly VoiceChoice[];
  disabled: boolean;
  /** A voice is held over the card. */
  aimedAt: boolean;
  /**
   * Called with true on every accepted dragover, and with false on a drop or when the pointer
   * leaves the card. Moving onto an element inside the card is no leaving, so the highlight
   * doesn't flicker.
   */
  onAim: (aimed: boolean) => void;
}

export function SpeakerCard({ speaker, place, voice, choices, disabled, aimedAt, onAim }: SpeakerCardProps) {
  const { t } = useTranslation();
  // Offered to this speaker alone, which is why it isn't part of `choices`. Another speaker's own
  // voice is therefore not found in `offered`.
  const own = ownVoice(t, speaker);
  const offered = [own, ...choices];
  // A voice that is gone is spoken by the dub's own.
  const chosen = offered.find(({ value }) => value === voice) ?? choices[0]!;

  /** Whatever else is dropped here, as words from a line, is no voice. */
  function assign(value: string) {
    // DEFAULT_VOICE is turned back into '', the value that the default choice has.
    const choice = offered.find((one) => one.value === (value === DEFAULT_VOICE ? '' : value));
    // An empty text would match the default choice, so it is refused by itself; otherwise a drop
    // without text would reset the speaker's voice.
    if (!choice || !value) return;
    assignDubSpeakerProfile(speaker, choice.value);
    toast.success(t('dub.casting_assigned', { voice: choice.label, speaker }));
  }

  function onDragOver(event: DragEvent) {
    // A file is for whoever takes films.
    if (disabled || !event.dataTransfer.types.includes('text/plain')) return;
    // Without this the browser wouldn't allow a drop here. During a dragover only the types can be
    // read, not the text, so whether it names a voice is checked on the drop.
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    onAim(true);
  }
  function onDrop(event: DragEvent) {
    // Runs even when the card is disabled, so that the browser doesn't handle the dropped content
    // in its own way.
    event.preventDefault();
    onAim(false);
    if (!disabled) assign(event.dataTransfer.getData('text/plain'));
  }

  // The click does the assigning; the radio group only marks the chosen value. An empty value goes
  // through DEFAULT_VOICE here as well, or `assign` would ignore it.
  const item = (choice: VoiceChoice) => (
    <MenuRadioItem
      key={choice.value}
      value={choice.value}
      closeOnClick
      onClick={() => assign(choice.value || DEFAULT_VOICE)}
    >
      <VoiceIcon choice={choice} />
      <bdi className="truncate">{choice.label}</bdi>
    </MenuRadioItem>
  );
  // The default voice is in neither group: the menu takes it as `choices[0]`, so it has to stay
  // first in the list.
  const saved = choices.filter(({ kind }) => kind === 'profile');
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the menu in it does the same
    <li
      data-speaker={speaker}
      className={cn(
        'grid grid-cols-[minmax(0,1fr)] gap-1 rounded-lg border p-1 pt-2 transition-colors',
        aimedAt && 'border-primary bg-[color-mix(in_oklab,var(--primary)_10%,transparent)]',
      )}
      onDragOver={onDragOver}
      onDragLeave={({ currentTarget, relatedTarget }) =>
        !(relatedTarget instanceof Node && currentTarget.contains(relatedTarget)) && onAim(false)
      }
      onDrop={onDrop}
    >
      <span title={speaker} className="flex items-center gap-2 px-1.5 font-medium">
        <SpeakerDot place={place} />
        <bdi className="truncate">{speaker}</bdi>
      </span>
      <Menu>
        <MenuTrigger
          disabled={disabled}
          render={
            <Button
              variant="ghost"
              size="sm"
              aria-label={t('dub.casting_assign_to', { speaker })}
              title={chosen.label}
              className="w-full justify-start gap-1.5 px-1 text-xs font-normal text-muted-foreground"
            />
          }
        >
          <VoiceIcon choice={chosen} />
          <bdi className="min-w-0 flex-1 truncate text-start">{chosen.label}</bdi>
          <ChevronDown aria-hidden className="size-3.5 text-icon-muted" />
        </MenuTrigger>
        <MenuContent className="max-h-80">
          <MenuRadioGroup value={chosen.value}>
            {item(own)}
            {item(choices[0]!)}
            {saved.length > 0 && (
              <MenuGroup>
                <MenuLabel>{t('dub.clone_profiles')}</MenuLabel>
                {saved.map(item)}
              </MenuGroup>
            )}
            <MenuSeparator />
            <MenuGroup>
              <MenuLabel>{t('dub.design_presets')}</MenuLabel>
              {choices.filter(({ kind }) => kind === 'preset').map(item)}
            </MenuGroup>
          </MenuRadioGroup>
        </MenuContent>
      </Menu>
    </li>
  );
}
