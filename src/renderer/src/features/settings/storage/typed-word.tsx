import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { fold } from '#page/lib/format/fold.ts';

/** In capitals first: some languages have small letters that others fold differently. */
const plain = (text: string) => fold(text.trim().toUpperCase());
export const isSameWord = (typed: string, word: string): boolean => plain(typed) === plain(word);

interface TypedWordProps {
  prompt: string;
  value: string;
  disabled: boolean;
  onChange: (typed: string) => void;
}

/** A word that nobody types by accident. */
export function TypedWord({ prompt, value, disabled, onChange }: TypedWordProps) {
  return (
    <Field>
      <FieldLabel>{prompt}</FieldLabel>
      <Input
        autoComplete="off"
        spellCheck={false}
        value={value}
        disabled={disabled}
        onValueChange={(typed) => onChange(typed)}
      />
    </Field>
  );
}
