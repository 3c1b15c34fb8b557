/*
 * Shows how many lines are ticked and applies one edit to all of them: voice, speaker, language or
 * deletion. The ticked ids live in the shared view state, and the bar passes that same set to each
 * edit function, so no handler goes through the lines itself. Edits of voice, speaker and language
 * leave the ticks in place, so that several can follow one another; deleting and the cross at the
 * end take them away.
 */
import { ChevronDown, Fingerprint, RotateCcw, Trash2, Users, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { EngineLanguagePicker } from '#page/components/languages/engine-language-picker.tsx';
import { SpeakerDot } from '#page/components/speaker-dot.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from '#page/components/ui/menu.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { nextDubSpeakerId } from '#page/lib/dubbing/cast.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { deleteDubSegments } from '#page/lib/dubbing/edit-history.ts';
import { editDubSegments, setDubSegmentsSpeaker, speakInOwnVoice } from '#page/lib/dubbing/line-edits.ts';
import { translationTargetCode, TRANSLATION_TARGET_LABELS } from '#page/lib/languages/language-codes.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useSpeakers } from '../view/line-facts.ts';
import { dubView, useDubView } from '../view/dub-view.ts';

/**
 * Serves both as a plain button and as the element a menu trigger renders, which is why further
 * props and children are passed on. The children hold the chevron of a menu. In a narrow container
 * the label is hidden from sight only, and the title still shows it on hover.
 */
const Tool = ({ icon, label, children, ...props }: ButtonProps & { icon: ReactNode; label: string }) => (
  <Button variant="ghost" size="sm" aria-label={label} title={label} {...props}>
    {icon}
    <span className="@max-[60rem]/lines:sr-only">{label}</span>
    {children}
  </Button>
);

/**
 * Shared by the voice and speaker menus, whose length grows with the data.
 */
const list = 'max-h-80';

/** What can be done with the lines that are ticked, each in one step. Below them it comes and goes without moving any. */
export function SelectionBar() {
  const { t } = useTranslation();
  const checked = useDubView((view) => view.checked);
  // Holds back each control that changes lines. The cross at the end doesn't look at it, so a
  // selection can be dropped even while the dub is locked.
  const locked = useDubLocked();
  // Undefined until loaded. The voice menu then offers just its first entry, without a separator
  // under it.
  const { data: voices } = useProfiles();
  // Puts a new set in place instead of emptying the old one, so whoever still holds the former set
  // keeps its ids.
  const clear = () => dubView.setState({ checked: new Set() });
  // With undefined the lines lose a language of their own, which is what the button for the
  // default language asks for.
  const setLanguage = (target_lang: string | undefined) => editDubSegments(checked, { target_lang });
  const chevron = <ChevronDown aria-hidden className="text-icon-muted" />;
  return (
    <div
      role="toolbar"
      aria-label={t('dub.selected_count', { count: checked.size })}
      className="flex min-h-[41px] shrink-0 items-center gap-0.5 border-t px-(--lines-margin) text-muted-foreground [&_button:hover]:text-foreground"
    >
      <span className="me-3 shrink-0 font-medium text-foreground tabular-nums">
        {t('dub.selected_count', { count: checked.size })}
      </span>
      <Menu>
        <MenuTrigger disabled={locked} render={<Tool icon={<Fingerprint aria-hidden />} label={t('dub.set_voice')} />}>
          {chevron}
        </MenuTrigger>
        <MenuContent className={list}>
          <MenuItem onClick={() => speakInOwnVoice(checked)}>{t('dub.clear_voice')}</MenuItem>
          {voices && voices.length > 0 && <MenuSeparator />}
          {voices?.map(({ id, name, image_url }) => (
            <MenuItem key={id} onClick={() => editDubSegments(checked, { profile_id: id })}>
              <ProfileAvatar name={name} imageUrl={image_url} className="size-5" />
              <bdi className="truncate">{name}</bdi>
            </MenuItem>
          ))}
        </MenuContent>
      </Menu>
      <Menu>
        <MenuTrigger disabled={locked} render={<Tool icon={<Users aria-hidden />} label={t('dub.set_speaker')} />}>
          {chevron}
        </MenuTrigger>
        <MenuContent className={list}>
          <Speakers checked={checked} />
        </MenuContent>
      </Menu>
      <EngineLanguagePicker
        value={t('dub.set_lang')}
        options={TRANSLATION_TARGET_LABELS}
        ariaLabel={t('dub.set_lang')}
        disabled={locked}
        className="h-7 border-transparent @max-[60rem]/lines:[&>span]:sr-only"
        onValueChange={(name) => {
          // The picker hands back a label, whereas lines store a code. A label without a code must
          // stop here: passed on as undefined, it would clear the language instead of setting one.
          const code = translationTargetCode(name);
          if (code) setLanguage(code);
        }}
      />
      <Tool
        icon={<RotateCcw aria-hidden />}
        label={t('dub.default_lang')}
        disabled={locked}
        onClick={() => setLanguage(undefined)}
      />
      <Tool
        icon={<Trash2 aria-hidden />}
        label={t('dub.delete_selected')}
        disabled={locked}
        onClick={() => {
          // Ids of deleted lines must not stay ticked, or the bar would go on counting lines that
          // are gone.
          deleteDubSegments(checked);
          clear();
        }}
      />
      <Button
        variant="ghost"
        size="icon-sm"
        className="ms-auto flush-end"
        aria-label={t('dub.clear_selection')}
        title={t('dub.clear_selection')}
        onClick={clear}
      >
        <X aria-hidden />
      </Button>
    </div>
  );
}

/**
 * Lists the speakers there are, then an entry for a new one. The position in the list picks the
 * colour dot, so the order of the speakers matters here. The id for a new speaker is worked out on
 * the click, from the segments of that moment, and not when the menu is drawn.
 */
function Speakers({ checked }: { checked: ReadonlySet<string> }) {
  const { t } = useTranslation();
  return (
    <>
      {useSpeakers().map((speaker, place) => (
        <MenuItem key={speaker} onClick={() => setDubSegmentsSpeaker(checked, speaker)}>
          <SpeakerDot place={place} />
          <bdi className="truncate">{speaker}</bdi>
        </MenuItem>
      ))}
      <MenuSeparator />
      <MenuItem onClick={() => setDubSegmentsSpeaker(checked, nextDubSpeakerId(dubSession.getState().segments))}>
        {t('dub.new_speaker')}
      </MenuItem>
    </>
  );
}
