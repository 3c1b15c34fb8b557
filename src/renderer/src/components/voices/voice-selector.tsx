/*
 * Offers voices of several kinds in one select and reports the chosen one as a plain string.
 * `rowsOf` builds the rows, group by group, and the prefix of a row's value tells its kind. Most
 * choices go straight to `onChange`, but a gallery voice is first made into a saved one by
 * `choose`, and the caller then gets the new profile's id. Until the caller's own list has that
 * profile, `added` supplies its row.
 */
import { Library, Play, Plus, Star, type LucideIcon } from 'lucide-react';
import { useMemo, useState } from 'react';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { useDebounced } from '#page/lib/hooks/use-debounced.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { toast } from '#page/lib/toast.ts';
import { archetypeAsProfile, useArchetypes } from '#page/lib/voices/archetypes.ts';
import { useFavorites } from '#page/lib/voices/favorites.ts';
import { PRESETS } from '#shared/utils/voice-attributes.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { ArchetypeVoice } from '#shared/wire/gallery.ts';
import { ArchetypeIcon } from './archetype-icon.tsx';
import { ProfileAvatar } from './profile-avatar.tsx';

/** Begins the rows of ready-made voices. None of them is ever chosen: a saved voice is made of it first. */
const ARCHETYPE_PREFIX = 'archetype:';
/**
 * Values that begin like this are no saved voice's id. The empty value isn't matched, so it has to
 * be tested for separately.
 */
const NO_PROFILE = /^(preset|auto|archetype):/;
const SETTLED_MS = 200;

type ListedProfile = Pick<VoiceProfile, 'id' | 'name' | 'instruct'> & Partial<Pick<VoiceProfile, 'image_url'>>;

interface VoiceRow {
  value: string;
  label: string;
  group: 'default' | 'fromVideo' | 'clone' | 'designed' | 'gallery' | 'preset';
  groupLabel: string;
  /** Only a saved voice has a portrait, if only of its initials. */
  imageUrl?: string | null;
  archetypeIcon?: string | undefined;
  isFavorite?: boolean;
}

interface Offer {
  profiles?: readonly ListedProfile[];
  /** Offers the ready-made designs that need no backend. */
  presets?: boolean;
  /** Offers the gallery's ready-made voices. */
  gallery?: boolean;
  /** The speakers of a dub that have voices of their own, by their ids. */
  speakerClones?: Readonly<Record<string, unknown>> | undefined;
  engineDefault?: boolean;
  defaultLabel?: string | undefined;
}

interface VoiceSelectorProps extends Offer {
  /** A saved voice's id, "preset:…", "auto:…", or empty for the engine's own voice. */
  value?: string;
  onChange: (value: string) => void;
  onPreview?: (value: string) => void;
  previewLoading?: boolean;
  onJumpToGallery?: () => void;
  onCreateVoice?: () => void;
  recentsKey?: StoredKey | '';
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  size?: 'md' | 'sm';
  buttonClassName?: string;
  menuClassName?: string;
  menuPortal?: boolean;
}

/**
 * A name of nothing but spaces counts as none, and the id is shown.
 */
const nameOf = ({ id, name }: Pick<ListedProfile, 'id' | 'name'>) => name.trim() || id;

function rowsOf(
  t: Translate,
  { profiles = [], presets, speakerClones = {}, engineDefault, defaultLabel }: Offer,
  archetypes: readonly ArchetypeVoice[],
  favorites: readonly string[],
): VoiceRow[] {
  // The instruction alone decides the group: a profile with a text there is designed, one with
  // null or an empty text is a clone. So each profile lands in exactly one of the two.
  const saved = (group: 'clone' | 'designed') =>
    profiles
      .filter(({ instruct }) => (instruct ? 'designed' : 'clone') === group)
      .map((profile) => ({
        value: profile.id,
        label: nameOf(profile),
        imageUrl: profile.image_url ?? null,
        group,
        groupLabel: t(`voiceSelector.${group}`),
      }));
  const isFavorite = ({ id }: ArchetypeVoice) => favorites.includes(id);
  // Filtering twice keeps the given order within both halves: of A, B, C, D with B and D starred
  // come B, D, A, C.
  const starredFirst = [...archetypes.filter(isFavorite), ...archetypes.filter((voice) => !isFavorite(voice))];
  return [
    ...(engineDefault
      ? [
          {
            value: '',
            label: defaultLabel || t('voiceSelector.engineDefault'),
            group: 'default' as const,
            groupLabel: '',
          },
        ]
      : []),
    ...Object.keys(speakerClones).map((speaker) => ({
      value: autoProfileId(speaker),
      label: `🎤 ${speaker}`,
      group: 'fromVideo' as const,
      groupLabel: t('voiceSelector.fromVideo'),
    })),
    ...saved('clone'),
    ...saved('designed'),
    ...starredFirst.map((voice) => ({
      value: ARCHETYPE_PREFIX + voice.id,
      label: voice.name,
      group: 'gallery' as const,
      groupLabel: t('voiceSelector.gallery'),
      archetypeIcon: voice.icon,
      isFavorite: isFavorite(voice),
    })),
    ...(presets ? PRESETS : []).map(({ id }) => ({
      value: `preset:${id}`,
      label: t(`clone.preset_${id}`),
      group: 'preset' as const,
      groupLabel: t('voiceSelector.presets'),
    })),
  ];
}

/** The one control for a voice, wherever the voice is one of several settings. */
export function VoiceSelector({
  value = '',
  onChange,
  profiles = [],
  presets = false,
  gallery = true,
  speakerClones,
  engineDefault = true,
  defaultLabel,
  onPreview,
  previewLoading = false,
  onJumpToGallery,
  onCreateVoice,
  placeholder,
  disabled = false,
  ...select
}: VoiceSelectorProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const [typed, setTyped] = useState('');
  const [adding, setAdding] = useState(false);
  // The profile last made from a gallery voice. It stays here, but its row is added only while
  // `profiles` lacks the id, so it is never listed twice.
  const [added, setAdded] = useState<ListedProfile | null>(null);
  const q = useDebounced(typed.trim(), SETTLED_MS);
  // With nothing typed up to 60 featured voices are asked for, otherwise up to 40 that fit the
  // words. The last argument is true only while the gallery is offered and the list is open.
  const { data } = useArchetypes(q ? { q, limit: 40 } : { featured: true, limit: 60 }, gallery && open);
  const favorites = useFavorites();

  const rows = useMemo(() => {
    // The caller's list may not have it yet.
    const missing = added && !profiles.some(({ id }) => id === added.id) ? [added] : [];
    const offer = { profiles: [...profiles, ...missing], presets, speakerClones, engineDefault, defaultLabel };
    const offered = rowsOf(t, offer, gallery ? (data?.items ?? []) : [], favorites);
    // An empty or prefixed value may stand without a row. A saved voice's id may not: if "v7" is
    // chosen but in no list, it gets a row of its own below, labelled as missing, so that the
    // choice stays visible and isn't changed silently.
    if (!value || NO_PROFILE.test(value) || offered.some((row) => row.value === value)) return offered;
    const label = t('voiceSelector.missingVoice');
    return [...offered, { value, label, group: 'clone' as const, groupLabel: t('voiceSelector.clone') }];
  }, [t, profiles, added, presets, speakerClones, engineDefault, defaultLabel, gallery, data, favorites, value]);

  async function choose(chosen: string) {
    if (!chosen.startsWith(ARCHETYPE_PREFIX)) {
      onChange(chosen);
      return;
    }
    const id = chosen.slice(ARCHETYPE_PREFIX.length);
    // Nothing is found if the results have changed since the row was drawn. The voice is then
    // added by its id alone.
    const picked = data?.items.find((voice) => voice.id === id);
    setAdding(true);
    try {
      const { profile_id, name } = await archetypeAsProfile(id, picked?.name);
      // The instruction must not be empty, or `rowsOf` would list the new voice as a clone. With
      // no instruction and the name "Ada" it becomes "Ada", which is enough to put it among the
      // designed ones.
      setAdded({ id: profile_id, name, instruct: picked?.instruct || name });
      // Comes together with `setAdded`, so that the new id finds its row at once and isn't shown
      // as missing.
      onChange(profile_id);
    } catch (error) {
      console.error('[VoiceSelector] failed to add gallery voice', error);
      toast.error(t('voiceSelector.addVoiceFailed'));
    } finally {
      // Needed after a failure too, or the control would stay disabled and empty. As `onChange`
      // wasn't called when the request failed, the former choice shows again.
      setAdding(false);
    }
  }

  // While a voice is being added the select has no value and no options, so its placeholder can
  // say what is going on, and being disabled it can't start a second addition. `select` is spread
  // first, so these settings win over it.
  return (
    <div className="flex min-w-0 items-center gap-1">
      <div className="min-w-0 flex-1">
        <SearchableSelect
          {...select}
          value={adding ? '' : value}
          options={adding ? [] : rows}
          disabled={disabled || adding}
          placeholder={adding ? t('voiceSelector.addingVoice') : placeholder || t('voiceSelector.engineDefault')}
          renderGroupHeaders
          renderOption={VoiceOption}
          renderValue={VoiceOption}
          isRecentable={isProfile}
          onChange={(chosen) => void choose(chosen)}
          onQueryChange={setTyped}
          onOpenChange={setOpen}
        />
      </div>
      {adding && (
        <span role="status" aria-label={t('voiceSelector.addingVoice')}>
          <Spinner />
        </span>
      )}
      {onPreview && (
        <SelectorButton
          icon={Play}
          label={t('voiceSelector.preview')}
          busy={previewLoading}
          onPress={() => onPreview(value)}
        />
      )}
      {onJumpToGallery && (
        <SelectorButton icon={Library} label={t('voiceSelector.openGallery')} onPress={onJumpToGallery} />
      )}
      {onCreateVoice && <SelectorButton icon={Plus} label={t('voiceSelector.createVoice')} onPress={onCreateVoice} />}
    </div>
  );
}

/**
 * Decides which choices may be listed as recent: a saved id may, while "", "preset:…", "auto:…"
 * and "archetype:…" may not.
 */
const isProfile = (value: string) => value !== '' && !NO_PROFILE.test(value);

/**
 * Null and undefined differ for `imageUrl`: null is a saved voice without a picture and still gets
 * an avatar, undefined draws none.
 */
const VoiceOption = ({ label, group, imageUrl, archetypeIcon, isFavorite }: VoiceRow) => (
  <span className="flex min-w-0 items-center gap-2">
    {imageUrl !== undefined && <ProfileAvatar name={label} imageUrl={imageUrl} className="size-5" />}
    {group === 'gallery' && archetypeIcon && <ArchetypeIcon name={archetypeIcon} size={13} />}
    <span dir="auto" className="truncate">
      {label}
    </span>
    {isFavorite && <Star aria-hidden size={11} className="fill-current" />}
  </span>
);

interface SelectorButtonProps {
  icon: LucideIcon;
  label: string;
  busy?: boolean;
  onPress: () => void;
}

const SelectorButton = ({ icon: Icon, label, busy = false, onPress }: SelectorButtonProps) => (
  <Button
    variant="outline"
    size="icon-xs"
    className="size-6.5"
    aria-label={label}
    title={label}
    disabled={busy}
    aria-busy={busy}
    onClick={onPress}
  >
    {busy ? <Spinner /> : <Icon size={13} />}
  </Button>
);
