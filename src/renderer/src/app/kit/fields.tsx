/*
 * Shows text fields in their various conditions, then plain and searchable selects. The plain
 * selects share one short list of engines, and the searchable ones share a generated list of ten
 * thousand voices, which shows how they cope with size. Only the searchable selects are
 * controlled, each by its own state in the section. The lists are built once at module level, so
 * renders reuse the same arrays.
 */
import { useState } from 'react';
import { Field, FieldError, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectItems,
  SelectLabel,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from '#page/components/ui/select.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { Section } from './section.tsx';

/**
 * Order matters: the first select writes "auto" by hand above its separator and takes the rest
 * with slice(1). Moving "auto" from the front would list it twice and drop whichever engine took
 * its place. The value "old" is also matched by name there, to disable that item.
 */
const engines = [
  { value: 'auto', label: 'Choose for me' },
  { value: 'fast', label: 'Fast' },
  { value: 'careful', label: 'Careful, with every pause and breath that the text asks for' },
  { value: 'old', label: 'An earlier engine' },
];
/**
 * Everything is derived from the index. Index 0 gives voice-0, "Mara 1" on "Shelf 1"; index 50
 * gives voice-50, "Mara 51" on "Shelf 2"; index 9999 gives "Juno 10000" on "Shelf 200". Values
 * count from zero and labels from one. Fifty neighbours share a group, so members of a group
 * always stand together in the list.
 */
const voices = Array.from({ length: 10_000 }, (_, at) => ({
  value: `voice-${at}`,
  label: `${['Mara', 'Tobias', 'Ines', 'Amadi', 'Juno'][at % 5]} ${at + 1}`,
  group: String(Math.floor(at / 50)),
  groupLabel: `Shelf ${Math.floor(at / 50) + 1}`,
}));
/**
 * These are option values, not labels, and must exist in the voices list: voice-3 is "Amadi 4" and
 * voice-12 is "Ines 13".
 */
const popular = ['voice-3', 'voice-12'];

export function FieldSection() {
  // Starts on an existing option, so the first list opens with "Ines 3" chosen.
  const [voice, setVoice] = useState('voice-2');
  // Kept apart from the state above so that a choice in one list doesn't move the other, though
  // both offer the same voices.
  const [none, setNone] = useState('');
  // The port field is invalid because of its prop, not because anything checks the number; 80 was
  // picked to agree with the message, being below 1024. Likewise, the focused look comes from a
  // class, so it shows without the field holding the real focus.
  return (
    <Section title="Fields and lists">
      <div className="grid grid-cols-2 items-start gap-4">
        <Field>
          <FieldLabel>Name</FieldLabel>
          <Input defaultValue="Mara Ellison" />
          <FieldHint>Shown in every workspace.</FieldHint>
        </Field>
        <Field>
          <FieldLabel>Name, with the focus</FieldLabel>
          <Input defaultValue="Mara Elli" className="is-focus" />
          <FieldHint>Two pixels on the field’s own edge.</FieldHint>
        </Field>
        <Field invalid>
          <FieldLabel>Port</FieldLabel>
          <Input defaultValue="80" />
          <FieldHint>Any free one will do.</FieldHint>
          <FieldError match>Use a port from 1024 to 65535.</FieldError>
        </Field>
        <Field disabled>
          <FieldLabel>Address</FieldLabel>
          <Input defaultValue="studio.local" />
          <FieldHint>Turn sharing on to change this.</FieldHint>
        </Field>
        <Field>
          <FieldLabel>Transcript</FieldLabel>
          <Textarea
            aria-label="Transcript"
            defaultValue="We kept the lamp burning through the whole of that winter, and nobody thought it strange."
          />
        </Field>
        <Field>
          <FieldLabel>Style</FieldLabel>
          <Input placeholder="Warm, close to the microphone" />
        </Field>
      </div>
      <div className="grid grid-cols-2 items-start gap-4">
        <Select items={engines} defaultValue="careful">
          <SelectTrigger aria-label="Engine" className="w-full">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value="auto">Choose for me</SelectItem>
            <SelectSeparator />
            <SelectGroup>
              <SelectLabel>Installed</SelectLabel>
              {engines.slice(1).map(({ value, label }) => (
                <SelectItem key={value} value={value} disabled={value === 'old'}>
                  {label}
                </SelectItem>
              ))}
            </SelectGroup>
          </SelectContent>
        </Select>
        <div className="flex items-center gap-2">
          <Select items={engines}>
            <SelectTrigger aria-label="Engine, small" size="sm" className="w-36">
              <SelectValue placeholder="Choose an engine" />
            </SelectTrigger>
            <SelectContent alignItemWithTrigger={false}>
              <SelectItems items={engines} />
            </SelectContent>
          </Select>
          <Select items={engines} defaultValue="fast" disabled>
            <SelectTrigger aria-label="Engine, off">
              <SelectValue />
            </SelectTrigger>
          </Select>
        </div>
        <SearchableSelect
          ariaLabel="Voice, of ten thousand"
          value={voice}
          onChange={setVoice}
          options={voices}
          popular={popular}
          recentsKey="ondrelle.kit-recents.v1"
          renderGroupHeaders
        />
        <SearchableSelect
          ariaLabel="Voice, over the window"
          value={none}
          onChange={setNone}
          options={voices}
          size="sm"
          menuPortal
        />
      </div>
    </Section>
  );
}
