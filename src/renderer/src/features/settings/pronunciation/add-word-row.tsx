/*
 * Holds the draft of a new word and hands it to onAdd by the button, or by Enter in the
 * replacement or language field. The draft is one state object that the fields patch piece by
 * piece. It is cleared once onAdd answers true and stays after a refusal, so nothing has to be
 * typed again. While busy the fields are read-only, so the draft cannot change under a running
 * save.
 */
import { useState, type KeyboardEvent } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { WORD_TYPES, type WordType } from '#shared/wire/taught-words.ts';
import type { NewWord } from './taught-words.ts';

/**
 * The draft at the start and again after a word was added, so the chosen type and language are
 * reset as well.
 */
const EMPTY: NewWord = { term: '', replacement: '', type: 'respelling', language: '' };

interface AddWordRowProps {
  busy: boolean;
  /** There is a voice to teach it to, or every voice is meant. */
  ready: boolean;
  /** Tells whether the word was taken. */
  onAdd: (word: NewWord) => Promise<boolean>;
}

export function AddWordRow({ busy, ready, onAdd }: AddWordRowProps) {
  const { t } = useTranslation();
  const [word, setWord] = useState(EMPTY);
  // Builds on the state before, not on the word of this render, so two changes in a row do not
  // undo each other.
  const change = (part: Partial<NewWord>) => setWord((before) => ({ ...before, ...part }));
  // A term of spaces alone does not count, as teachWord trims it. The replacement is not checked,
  // so a word can be sent without one.
  const canAdd = ready && !busy && word.term.trim() !== '';
  const add = async () => {
    // Enter comes here without passing the button, so canAdd has to be asked here too and not just
    // in its disabled state.
    if (canAdd && (await onAdd(word))) setWord(EMPTY);
  };
  const addByEnter = (event: KeyboardEvent) => {
    // The Enter that confirms a candidate of an input method, as in Japanese typing, must not send
    // a half-written word.
    if (event.key === 'Enter' && !isImeComposing(event)) void add();
  };
  const types = WORD_TYPES.map((type) => ({ value: type, label: t(`pronunciation.type_${type}`) }));
  return (
    <SettingsRow
      id="pronunciation-add"
      title={t('pronunciation.add')}
      description={t('pronunciation.lang_label')}
      className="min-h-0 pb-2"
      below={
        <div className="flex flex-wrap gap-2">
          <Input
            className="w-auto flex-[1_1_12rem]"
            aria-label={t('pronunciation.term')}
            placeholder={t('pronunciation.term_placeholder')}
            value={word.term}
            readOnly={busy}
            onValueChange={(term) => change({ term })}
          />
          <Input
            className="w-auto flex-[1_1_12rem]"
            aria-label={t('pronunciation.replacement')}
            placeholder={t('pronunciation.replacement_placeholder')}
            value={word.replacement}
            readOnly={busy}
            onValueChange={(replacement) => change({ replacement })}
            onKeyDown={addByEnter}
          />
          <div className="flex flex-[1_1_100%] flex-wrap gap-2">
            <Select<WordType>
              items={types}
              value={word.type}
              readOnly={busy}
              onValueChange={(type) => type && change({ type })}
            >
              <SelectTrigger aria-label={t('pronunciation.type')} className="min-w-32">
                <SelectValue />
              </SelectTrigger>
              <SelectContent>
                <SelectItems items={types} />
              </SelectContent>
            </Select>
            <Input
              className="w-16"
              aria-label={t('pronunciation.lang_label')}
              placeholder={t('pronunciation.lang_placeholder')}
              value={word.language}
              readOnly={busy}
              onValueChange={(language) => change({ language })}
              onKeyDown={addByEnter}
            />
            <Button
              variant="outline"
              className="ms-auto"
              disabled={!canAdd}
              focusableWhenDisabled
              onClick={() => void add()}
            >
              {t('pronunciation.add')}
            </Button>
          </div>
        </div>
      }
    />
  );
}
