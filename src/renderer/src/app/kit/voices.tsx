/*
 * Shows the ways of choosing a voice, along with the script field, portraits and speaker dots. One
 * invented list of voices is reshaped for the different pickers: `options` for the plain select,
 * `cast` for the popover, and profiles with a null `instruct` for the selector. Several pickers
 * share the state `voice`, so a choice in one shows in the others, while the popover for a speaker
 * keeps its choice apart in `own`.
 */
import { Fingerprint, SlidersHorizontal, User } from 'lucide-react';
import { useState } from 'react';
import { ChipPopover } from '#page/components/chip-popover.tsx';
import { ScriptField } from '#page/components/script-field.tsx';
import { SpeakerDot } from '#page/components/speaker-dot.tsx';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { SearchableVoiceList, VoiceList } from '#page/components/voices/voice-list.tsx';
import { VoicePortrait } from '#page/components/voices/voice-portrait.tsx';
import { VoiceSelect } from '#page/components/voices/voice-select.tsx';
import { VoiceSelector } from '#page/components/voices/voice-selector.tsx';
import { Row, Section } from './section.tsx';

/**
 * The SVG must be encoded because its colours contain '#', which would otherwise begin the
 * fragment of the URL and cut the picture short.
 */
const portrait = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><rect width="8" height="8" fill="#c9bfb2"/><circle cx="4" cy="3" r="1.6" fill="#7a5a48"/><circle cx="4" cy="8" r="3.2" fill="#31485e"/></svg>',
)}`;
/**
 * Ids are positions in the list written as strings, from '0' to '6'. Reordering the names
 * therefore changes which voice the starting values '1', '2' and '3' below refer to. Only the
 * first voice has a picture; the others show the look without one.
 */
const voices = [
  'Mara Ellison',
  'Tobias Renn',
  'Ines Calder',
  'Night Train Announcer',
  'Amadi Cole',
  'Harbour Storyteller',
  'Juno, bright',
].map((name, at) => ({ id: String(at), name, imageUrl: at === 0 ? portrait : null }));
const options = voices.map(({ id, name, imageUrl }) => ({
  value: id,
  label: name,
  imageUrl,
  detail: id === '0' ? 'Your own voice' : undefined,
}));
/**
 * Null is a real choice here, the main voice, and not the lack of one.
 */
const cast = [{ id: null, name: 'Main voice' }, ...voices];

export function VoiceSection() {
  // Starts with the second name, since ids count from zero. The list "Voice B" ignores this state
  // and stays at '3'.
  const [voice, setVoice] = useState<string | null>('1');
  const [own, setOwn] = useState<string | null>('2');
  // Searches `cast` and not `voices`, so that null finds 'Main voice'. An unknown id gives
  // undefined, and the chip would then have no text.
  const nameOf = (id: string | null) => cast.find((one) => one.id === id)?.name;
  // `VoiceSelect` and `VoiceSelector` are given an empty string in place of null. Places of the
  // speaker dots count from 0 but their labels from 1, so place 5 reads "Speaker 6".
  return (
    <Section title="Voices and spoken words">
      <div className="grid gap-2">
        <ScriptField
          aria-label="Line"
          defaultValue="Someone has trimmed the wick. Look, the glass is clean."
          placeholder="What is said"
        />
        <div className="-ms-2 flex items-center gap-1">
          <ChipPopover label="Speaker" icon={<User />} content={() => 'Ida, Henning, the keeper'}>
            Ida
          </ChipPopover>
          <ChipPopover
            label="Voice of Ida"
            icon={<Fingerprint />}
            tone="muted"
            content={(close) => (
              <ChoiceList
                label="Voice of Ida"
                options={cast}
                value={own}
                onSelect={(id) => {
                  // Choosing does not close the popover by itself; the `close` function passed to
                  // `content` has to be called after the choice is stored.
                  setOwn(id);
                  close();
                }}
              />
            )}
          >
            {nameOf(own)}
          </ChipPopover>
          <ChipPopover label="Speed" icon={<SlidersHorizontal />} tone="accent" content={() => 'Speed'}>
            0.90×
          </ChipPopover>
          <ChipPopover label="Speed, off" icon={<SlidersHorizontal />} disabled content={() => 'Speed'} />
        </div>
      </div>
      <div className="grid grid-cols-2 items-start gap-4">
        <SearchableVoiceList label="Voice A" voices={voices} value={voice} onSelect={setVoice} />
        <SearchableVoiceList label="Voice B, while working" voices={voices} value="3" onSelect={setVoice} disabled />
      </div>
      <VoiceList
        label="Target voice"
        voices={voices}
        value={voice}
        onSelect={setVoice}
        className="grid-cols-3 gap-x-2"
      />
      <Row>
        <VoicePortrait name="Mara Ellison" imageUrl={portrait} />
        <VoicePortrait name="Night Train Announcer" className="size-18" />
        <div className="w-72">
          <VoiceSelect
            ariaLabel="Voice with portrait"
            placeholder="Choose a saved voice"
            value={voice ?? ''}
            onChange={setVoice}
            options={options}
            menuPortal
          />
        </div>
        <div className="w-72">
          <VoiceSelector
            ariaLabel="Voice of a step"
            presets
            gallery={false}
            profiles={voices.map((one) => ({ ...one, instruct: null }))}
            value={voice ?? ''}
            onChange={setVoice}
            menuPortal
          />
        </div>
      </Row>
      <Row>
        {[0, 1, 2, 3, 4, 5].map((place) => (
          <span key={place} className="flex items-center gap-1.5">
            <SpeakerDot place={place} />
            Speaker {place + 1}
          </span>
        ))}
      </Row>
    </Section>
  );
}
