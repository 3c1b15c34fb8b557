/*
 * Lists the names of a manuscript, each with the voice that speaks for it and a folded list to
 * choose another. The cast belongs to the caller: a choice builds a new cast object and hands it
 * to `onChange`, and the rows are drawn again from the props. A name without an entry speaks with
 * the default voice.
 */
import { Users } from 'lucide-react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { ChoiceList, type Choice } from '#page/components/ui/choice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { joinWay } from '#page/i18n/joined.ts';
import { castVoice } from '#page/lib/longform/cast.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { PanelGroup } from '../shared/panel-group.tsx';

type VoiceCast = LongformDraft['voiceCast'];

interface CastSettingsProps {
  /** As the manuscript calls them, in the order in which they first speak. */
  names: readonly string[];
  cast: VoiceCast;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  onChange: (cast: VoiceCast) => void;
}

/** Who speaks for each name of the manuscript. */
export function CastSettings({ names, cast, profiles, disabled, onChange }: CastSettingsProps) {
  const { t } = useTranslation();
  // The null id stands for the default voice, and `choose` takes it as the wish to drop the entry.
  const voices: Choice[] = [
    { id: null, name: t('stories.defaultVoice') },
    ...profiles.map(({ id, name }) => ({ id, name })),
  ];
  // The old entry goes first and the new one is put last. With Ann on a and Bob on b, choosing c
  // for Ann gives Bob on b, Ann on c; choosing null leaves Bob alone.
  const choose = (name: string, voice: string | null) => {
    // Any name can stand in a manuscript, also one that every object knows.
    const others = Object.entries(cast).filter(([other]) => other !== name);
    // `Object.fromEntries` defines own properties, so even `__proto__` becomes an ordinary entry.
    // Assigning by key would set the prototype instead.
    onChange(Object.fromEntries(voice === null ? others : [...others, [name, voice]]));
  };
  // A voice whose profile isn't in `profiles` is told as unavailable, which keeps it apart from a
  // name that has no voice at all.
  const assigned = (name: string) => {
    const voice = castVoice(cast, name);
    if (!voice) return t('audiobook.cast_uses_default');
    return profiles.find(({ id }) => id === voice)?.name ?? t('modelSettings.unavailable');
  };
  const way = joinWay([t('nav.stories'), t('stories.pasteSplit'), t('stories.autocast')]);
  return (
    <PanelGroup title={t('audiobook.cast')} icon={<Users />} meta={names.length || undefined} open={names.length > 0}>
      {names.length === 0 && <p className="text-muted-foreground">{t('audiobook.cast_empty', { way })}</p>}
      {names.map((name) => (
        <DisclosureSection
          key={name}
          title={<bdi>{name}</bdi>}
          meta={<bdi>{assigned(name)}</bdi>}
          className="border-t-0 ps-6 [&_summary]:h-9"
        >
          <ChoiceList
            label={`${t('audiobook.cast')}: ${name}`}
            className="-ms-2 max-h-48 overflow-y-auto"
            options={voices}
            value={castVoice(cast, name) || null}
            disabled={disabled}
            onSelect={(voice) => choose(name, voice)}
          />
        </DisclosureSection>
      ))}
    </PanelGroup>
  );
}
