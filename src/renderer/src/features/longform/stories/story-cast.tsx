/*
 * Edits the cast of a story: adds, names, voices and removes its characters. The rows keep no copy
 * of a character; each change is a patch that StoryCast merges into the cast by id and sends up
 * through onChange. The rows are drawn from what namedCast returns, while changes are made to the
 * cast of the draft, so a name that is only shown is not stored by accident. Removing a character
 * touches the lines as well, and they are read through writtenLines at that moment.
 */
import { Fingerprint, LibraryBig, Plus, Users, X } from 'lucide-react';
import { useState } from 'react';
import { ChipPopover } from '#page/components/chip-popover.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { addressOfCharacter, namedCast } from '#page/lib/longform/cast.ts';
import type { CastMember, LongformDraft } from '#page/lib/longform/draft.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { PanelGroup } from '../shared/panel-group.tsx';
import { writtenLines } from './written-lines.ts';
import { useVoiceName } from './voice-name.ts';

/** In pixels, from the end of a voice's chip to the end of the panel: its choices open beside the panel, not over it. */
const TO_PANEL_END = 52;

interface StoryCastProps {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  /**
   * Cast and lines may come in one patch, and have to be applied together: after a removal,
   * neither fits the former state of the other.
   */
  onChange: (patch: Partial<LongformDraft>) => void;
}

/** The characters of a story, with their names and voices. */
export function StoryCast({ draft: { cast }, profiles, disabled, onChange }: StoryCastProps) {
  const { t } = useTranslation();
  // Members with another id are passed on as the same objects, but the array is new. As
  // isSameSound compares the cast by identity, even a new name makes earlier recordings count as
  // out of date.
  const change = (id: string, patch: Partial<CastMember>) =>
    onChange({ cast: cast.map((member) => (member.id === id ? { ...member, ...patch } : member)) });
  // The lines of this character are kept and only lose their speaker. Without that they would
  // point to an id which is no longer in the cast. Other lines are passed on as the same objects.
  const remove = (id: string) =>
    onChange({
      cast: cast.filter((member) => member.id !== id),
      lines: writtenLines().map((line) => (line.character === id ? { ...line, character: '' } : line)),
    });
  // The id of the character that was added last. Its row takes the focus as it appears, so that a
  // name can be typed at once.
  const [added, setAdded] = useState<string>();
  /** A novel has hundreds of characters, whom nobody needs before they look. */
  const [seen, setSeen] = useState(false);
  const add = () => {
    // Made up here because two places need the same id: the state that marks the new row, and the
    // cast itself.
    const id = crypto.randomUUID();
    setAdded(id);
    // The translated word for a character serves as the first name. CastRow compares with that
    // same text to decide whether to select the name on focus, so the two have to use the same
    // key.
    onChange({ cast: [...cast, { id, name: t('stories.character'), profileId: null }] });
  };

  return (
    <PanelGroup
      title={t('stories.cast')}
      icon={<Users aria-hidden />}
      meta={cast.length || undefined}
      onToggle={(open) => setSeen(seen || open)}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
        {cast.length === 0 && <p className="text-muted-foreground">{t('stories.castEmpty')}</p>}
        {seen &&
          namedCast(cast, t('stories.speakerNone')).map((member, at) => (
            <CastRow
              key={member.id}
              member={member}
              at={at}
              profiles={profiles}
              disabled={disabled}
              isNew={member.id === added}
              onChange={(patch) => change(member.id, patch)}
              onRemove={() => remove(member.id)}
            />
          ))}
        <Button
          variant="ghost"
          className="flush-start justify-self-start text-muted-foreground"
          disabled={disabled}
          onClick={add}
        >
          <Plus aria-hidden />
          {t('stories.addCharacter')}
        </Button>
      </div>
    </PanelGroup>
  );
}

interface CastRowProps {
  /**
   * As namedCast gives it, so the name may differ from the one in the draft.
   */
  member: CastMember;
  /** Their place in the cast. */
  at: number;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  /** Its name comes next. */
  isNew: boolean;
  /**
   * The patch needs no id, since StoryCast binds it to the member of this row.
   */
  onChange: (patch: Partial<CastMember>) => void;
  onRemove: () => void;
}

/**
 * Typing a name sends it together with isUnnamed set to undefined, in one patch, so the mark does
 * not outlive the name that replaces it. Every keystroke goes up to the draft; the field shows
 * what comes back.
 */
function CastRow({ member: { name, profileId }, at, profiles, disabled, isNew, onChange, onRemove }: CastRowProps) {
  const { t } = useTranslation();
  // A character without a voice has null here, and the chip still needs a name to show for it.
  const voice = useVoiceName(profiles)(profileId);
  return (
    <div data-slot="cast-member" className="pointable -ms-2 flex items-center gap-1">
      <Input
        dir="auto"
        aria-label={t('stories.characterName')}
        value={name}
        disabled={disabled}
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- somebody has just asked to type here
        autoFocus={isNew}
        // What nobody has chosen gives way to the first letter.
        onFocus={({ target }) => name === t('stories.character') && target.select()}
        className="h-7 flex-1 px-2 text-page-start not-focus:not-hover:bg-transparent"
        onValueChange={(next) => onChange({ name: next, isUnnamed: undefined })}
      />
      <div className="flex w-40 shrink-0">
        <ChipPopover
          label={t('stories.voiceChip', { name: voice })}
          icon={<Fingerprint aria-hidden />}
          tone={profileId ? 'default' : 'muted'}
          disabled={disabled}
          className="w-full"
          side="inline-end"
          align="center"
          sideOffset={TO_PANEL_END}
          content={(close) => (
            <>
              <ChoiceList
                label={t('stories.voiceChip', { name })}
                options={[{ id: null, name: t('stories.defaultVoice') }, ...profiles]}
                value={profileId}
                onSelect={(id) => {
                  // Null stands for the default voice. Only profileId is in the patch, so the name
                  // stays as it is.
                  onChange({ profileId: id });
                  close();
                }}
              />
              <MoreVoices at={at} />
            </>
          )}
        >
          {voice}
        </ChipPopover>
      </div>
      <IconTool
        label={t('stories.removeCharacter')}
        size="icon-xs"
        disabled={disabled}
        className="on-pointing"
        onClick={onRemove}
      >
        <X />
      </IconTool>
    </div>
  );
}

/** A voice that is used there is for this character, and leads back. */
function MoreVoices({ at }: { at: number }) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // Without a gallery page the whole section is left out, heading text and border included. The
  // link names the character by place and not by id: the third row passes 2, and if an earlier
  // character is removed, the same one is addressed by 1.
  if (!hasPage('/gallery')) return null;
  return (
    <div className="border-t pt-2">
      <p className="max-w-60 px-2 pb-1 text-xs text-muted-foreground">{t('gallery.subtitle')}</p>
      <PageLink to="/gallery" hash={addressOfCharacter(at)} className={listRow}>
        <LibraryBig aria-hidden />
        {t('nav.gallery')}
      </PageLink>
    </div>
  );
}
