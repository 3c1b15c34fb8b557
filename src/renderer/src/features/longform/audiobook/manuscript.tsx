import { useEffect, useRef, type RefObject, type SyntheticEvent } from 'react';
import { useStore } from 'zustand';
import { useTranslation } from '#page/i18n/index.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { ScriptText, type ScriptStore } from '#page/speech/composer/script-text.tsx';
import { typeInto } from '#page/speech/composer/type-over.ts';

/** The manuscript as the field's store. It tells only of words that come from elsewhere; another book has a field of its own. */
const manuscript: ScriptStore = {
  getState: () => ({ text: longformSession.getState().drafts.audiobook.script }),
  subscribe: (show) =>
    longformSession.subscribe(({ drafts, documents }, before) => {
      const isOther = documents.audiobook !== before.documents.audiobook;
      if (!isOther && drafts.audiobook.script !== before.drafts.audiobook.script)
        show({ text: drafts.audiobook.script });
    }),
};

/** The list of chapters follows the caret once it rests. */
const CARET_REST_MS = 100;

interface ManuscriptProps {
  field: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
  onType: () => void;
  onCaret: (offset: number) => void;
}

/** The words of the book, with their markup. */
export function Manuscript({ field, disabled, onType, onCaret }: ManuscriptProps) {
  const { t } = useTranslation();
  const document = useStore(longformSession, ({ documents }) => documents.audiobook);
  const resting = useRef(0);
  useEffect(() => () => window.clearTimeout(resting.current), []);
  const follow = ({ currentTarget }: SyntheticEvent<HTMLTextAreaElement>) => {
    window.clearTimeout(resting.current);
    resting.current = window.setTimeout(() => onCaret(currentTarget.selectionStart), CARET_REST_MS);
  };
  return (
    <ScriptText
      key={document}
      field={field}
      store={manuscript}
      aria-label={t('clone.script')}
      placeholder={t('audiobook.script_placeholder')}
      disabled={disabled}
      boxClassName="min-h-0 min-w-0 flex-1 low:min-h-60"
      // A scroll bar that comes only after measuring would have a whole novel broken into lines again for each letter.
      className="h-full [scrollbar-gutter:stable]"
      onSelect={follow}
      onPaste={(event) => {
        const field = event.currentTarget;
        const { selectionStart, selectionEnd } = field;
        const text = event.clipboardData.getData('text/plain');
        if (!text) return;
        // The browser's own way takes minutes for a book.
        event.preventDefault();
        typeInto(field, text, selectionStart, selectionEnd);
        // A field that gets the focus shows its caret.
        field.blur();
        field.focus();
      }}
      onInput={({ nativeEvent }) => {
        // What the tools write has no kind.
        if (nativeEvent instanceof InputEvent && nativeEvent.inputType) onType();
      }}
      onType={(text) => editLongform('audiobook', { script: text })}
    />
  );
}
