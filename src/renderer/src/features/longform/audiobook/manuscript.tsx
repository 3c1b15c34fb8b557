import type { RefObject } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { ScriptText, type ScriptStore } from '#page/speech/composer/script-text.tsx';

const script = () => longformSession.getState().drafts.audiobook.script;

/** The manuscript as the field's store. It tells only of words that come from elsewhere. */
const manuscript: ScriptStore = {
  getState: () => ({ text: script() }),
  subscribe: (show) =>
    longformSession.subscribe(({ drafts }, before) => {
      if (drafts.audiobook.script !== before.drafts.audiobook.script) show({ text: drafts.audiobook.script });
    }),
};

interface ManuscriptProps {
  field: RefObject<HTMLTextAreaElement | null>;
  disabled: boolean;
}

/** The words of the book, with their markup. */
export function Manuscript({ field, disabled }: ManuscriptProps) {
  const { t } = useTranslation();
  return (
    <ScriptText
      field={field}
      store={manuscript}
      aria-label={t('clone.script')}
      placeholder={t('audiobook.script_placeholder')}
      disabled={disabled}
      className="h-full"
      onType={(text) => editLongform('audiobook', { script: text })}
    />
  );
}
