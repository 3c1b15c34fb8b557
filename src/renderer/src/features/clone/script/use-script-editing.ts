import { useRef, useState, type ClipboardEvent, type RefObject } from 'react';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { setCloneSetting } from '#page/lib/clone-settings.ts';
import { importFailure, importScript } from '#page/lib/files/import-script.ts';
import { noteReplacedScript } from '#page/speech/composer/replaced-script.ts';
import { typeInto } from '#page/speech/composer/type-over.ts';

const PARAGRAPH = '\n\n';

/** The text with room to the words on either side of the place where it goes. */
function asParagraph(text: string, area: HTMLTextAreaElement | null): string {
  const { value = '', selectionStart = 0, selectionEnd = 0 } = area ?? {};
  const before = /\S$/.test(value.slice(0, selectionStart)) && !/^\s/.test(text);
  const after = /^\S/.test(value.slice(selectionEnd)) && !/\s$/.test(text);
  return `${before ? PARAGRAPH : ''}${text}${after ? PARAGRAPH : ''}`;
}

interface Edit {
  /** Everything gives way to it. */
  replace?: boolean;
  /** Somebody who doesn't know it yet begins to read: its beginning shows, not its end. */
  read?: boolean;
}

/** Changes to the script other than typing. They join the field's own history, so that Ctrl+Z takes them back. */
export function useScriptEditing(field: RefObject<HTMLTextAreaElement | null>, onUserEdit?: () => void) {
  const [busy, setBusy] = useState(false);
  /** Of what failed last. */
  const notice = useRef('');

  /** Puts a text in the place of what is selected, or of everything. */
  function edit(value: string, { replace = false, read = false }: Edit = {}): void {
    const area = field.current;
    if (!area) return;
    const before = area.value;
    const [start, end] = replace ? [0, before.length] : [area.selectionStart, area.selectionEnd];
    if (before.slice(start, end) === value) return;
    onUserEdit?.();
    typeInto(area, value, start, end);
    const after = area.value;
    setCloneSetting('text', after);
    const caret = area.selectionEnd;
    const beginning = start + value.search(/\S/);
    if (read) area.setSelectionRange(beginning, beginning);
    // A field that gets the focus shows its caret.
    area.blur();
    area.focus();
    area.setSelectionRange(caret, caret);
    if (replace) noteReplacedScript({ before: { text: before }, after });
  }

  /** Puts a tag before the selected words, which stay selected. */
  function insertTag(tag: string): void {
    const area = field.current;
    if (!area) return;
    const { selectionStart: start, selectionEnd: end } = area;
    area.setSelectionRange(start, start);
    edit(tag);
    area.setSelectionRange(start + tag.length, end + tag.length);
  }

  /** The text comes later; it is dropped when the script was changed meanwhile. */
  async function editWith(read: () => Promise<string>, failure: (error: unknown) => string, how?: Edit): Promise<void> {
    const noted = field.current?.value;
    setBusy(true);
    try {
      const text = await read();
      if (notice.current) toast.dismiss(notice.current);
      if (text && field.current?.value === noted) edit(text, how);
    } catch (error) {
      notice.current = toast.error(failure(error));
      field.current?.focus();
    } finally {
      setBusy(false);
    }
  }

  return {
    busy,
    insertTag,
    /** The browser's own way takes text apart into its lines, which lasts with a long one. */
    onPaste(event: ClipboardEvent): void {
      const text = event.clipboardData.getData('text/plain');
      if (!text) return;
      event.preventDefault();
      edit(text);
    },
    paste: (replace: boolean) =>
      editWith(
        () => navigator.clipboard.readText(),
        () => tr('clone.paste_failed'),
        { replace },
      ),
    importFile: (file: File) =>
      editWith(async () => asParagraph(await importScript(file), field.current), importFailure, { read: true }),
  };
}
