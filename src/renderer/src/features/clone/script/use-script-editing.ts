import { useState, type RefObject } from 'react';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { setCloneSetting } from '#page/lib/clone-settings.ts';
import { importScript } from '#page/lib/files/import-script.ts';

/** Changes to the script other than typing. They join the field's own history, so that Ctrl+Z takes them back. */
export function useScriptEditing(field: RefObject<HTMLTextAreaElement | null>, onUserEdit?: () => void) {
  const [replaced, setReplaced] = useState<{ before: string; after: string } | null>(null);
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
    if (replace) setReplaced({ before, after: area.value });
  }

  function undo(): void {
    const area = field.current;
    if (!area || !replaced) return;
    area.focus();
    // The field takes back its last change, which may be a letter typed and deleted since.
    if (!document.execCommand('undo') || area.value !== replaced.before) {
      area.select();
      document.execCommand(replaced.before ? 'insertText' : 'delete', false, replaced.before);
    }
    setCloneSetting('text', replaced.before);
    setReplaced(null);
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
    /** The script's text for as long as replacing it can be undone with one press. */
    undoable: replaced?.after,
    edit,
    undo,
    paste: (replace: boolean) => editWith(() => navigator.clipboard.readText(), tr('clone.paste_failed'), replace),
    importFile: (file: File) => editWith(() => importScript(file), tr('scriptEdit.import_failed')),
  };
}
