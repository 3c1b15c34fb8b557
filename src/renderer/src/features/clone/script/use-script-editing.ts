import { useState, type RefObject } from 'react';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { setCloneSetting } from '#page/lib/clone-settings.ts';
import { importScript } from '#page/lib/files/import-script.ts';
import { noteReplacedScript } from '#page/speech/composer/replaced-script.ts';

const PARAGRAPH = '\n\n';

/** The text with room to the words on either side of the place where it goes. */
function asParagraph(text: string, area: HTMLTextAreaElement | null): string {
  const { value = '', selectionStart = 0, selectionEnd = 0 } = area ?? {};
  const before = /\S$/.test(value.slice(0, selectionStart)) && !/^\s/.test(text);
  const after = /^\S/.test(value.slice(selectionEnd)) && !/\s$/.test(text);
  return `${before ? PARAGRAPH : ''}${text}${after ? PARAGRAPH : ''}`;
}

/** Changes to the script other than typing. They join the field's own history, so that Ctrl+Z takes them back. */
export function useScriptEditing(field: RefObject<HTMLTextAreaElement | null>, onUserEdit?: () => void) {
  const [busy, setBusy] = useState(false);

  /** Puts a text in the place of what is selected, or of everything. */
  function edit(value: string, replace = false): void {
    const area = field.current;
    if (!area) return;
    const before = area.value;
    const [start, end] = replace ? [0, before.length] : [area.selectionStart, area.selectionEnd];
    const after = before.slice(0, start) + value + before.slice(end);
    if (after === before) return;
    onUserEdit?.();
    area.focus();
    area.setSelectionRange(start, end);
    if (document.execCommand('insertText', false, value)) setCloneSetting('text', area.value);
    else {
      setCloneSetting('text', after);
      requestAnimationFrame(() => {
        area.focus();
        area.setSelectionRange(start + value.length, start + value.length);
      });
    }
    if (replace) {
      const restore = () => {
        setCloneSetting('text', before);
        field.current?.focus();
      };
      noteReplacedScript({ before, after, restore });
    }
  }

  /** The text comes later; it is dropped when the script was changed meanwhile. */
  async function editWith(read: () => Promise<string>, failure: string, replace = false): Promise<void> {
    const noted = field.current?.value;
    setBusy(true);
    try {
      const text = await read();
      if (text && field.current?.value === noted) edit(text, replace);
    } catch {
      toast.error(failure);
      field.current?.focus();
    } finally {
      setBusy(false);
    }
  }

  return {
    busy,
    edit,
    paste: (replace: boolean) => editWith(() => navigator.clipboard.readText(), tr('clone.paste_failed'), replace),
    importFile: (file: File) =>
      editWith(async () => asParagraph(await importScript(file), field.current), tr('scriptEdit.import_failed')),
  };
}
