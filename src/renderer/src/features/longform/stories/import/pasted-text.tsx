import type { ComponentProps } from 'react';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { useOwnText } from '#page/lib/hooks/use-own-text.ts';

interface PastedTextProps extends Omit<ComponentProps<typeof Textarea>, 'ref' | 'value' | 'onChange'> {
  text: string;
  onType: (text: string) => void;
}

/** A text on its way into the story, which may be a whole novel. */
export function PastedText({ text, onType, ...props }: PastedTextProps) {
  const { field, noteTyped } = useOwnText(text);
  return (
    <Textarea
      ref={field}
      className="field-sizing-fixed h-32 resize-y text-base"
      onChange={({ target }) => {
        noteTyped(target.value);
        onType(target.value);
      }}
      {...props}
    />
  );
}
