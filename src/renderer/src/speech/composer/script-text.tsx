import { useLayoutEffect, type ComponentProps, type RefObject } from 'react';
import { ScriptField } from '#page/components/script-field.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { fillIn, typeOver } from './type-over.ts';

/** What holds the words. */
export interface ScriptStore {
  getState: () => { text: string };
  subscribe: (show: (state: { text: string }) => void) => () => void;
}

interface ScriptTextProps extends Omit<ComponentProps<typeof ScriptField>, 'ref' | 'onChange'> {
  field: RefObject<HTMLTextAreaElement | null>;
  store: ScriptStore;
  /** What stood there before the words that the field begins with, so that Ctrl+Z leads back to it. */
  before?: (() => string | undefined) | undefined;
  /** `undone`: by Ctrl+Z. */
  onType: (text: string, undone: boolean) => void;
}

/**
 * The field for a workspace's script. It keeps its own text and gets a new one only from elsewhere: a long script is slow
 * to pass back and forth.
 */
export function ScriptText({ field, store, before, onType, ...props }: ScriptTextProps) {
  const { t } = useTranslation();
  useLayoutEffect(() => {
    const show = ({ text }: { text: string }) => {
      if (field.current) typeOver(field.current, text);
    };
    if (field.current) fillIn(field.current, before?.());
    show(store.getState());
    return store.subscribe(show);
  }, [field, store, before]);
  return (
    <ScriptField
      ref={field}
      aria-label={t('clone.text_label')}
      onChange={({ target, nativeEvent }) =>
        onType(target.value, nativeEvent instanceof InputEvent && nativeEvent.inputType === 'historyUndo')
      }
      {...props}
    />
  );
}
