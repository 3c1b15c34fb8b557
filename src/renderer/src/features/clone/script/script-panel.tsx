/*
 * Draws the script's text field with its tools for importing, pasting, inserting a reaction and
 * undoing a replacement. The text itself lives in cloneSettingsStore: typing is written there by
 * onType, and the field and the character count read it from there. useScriptEditing and
 * useInsertMenu share one ref to the field, so both work on the same caret. That is why the tools
 * keep the focus in the field when they are pressed.
 */
import { ChevronDown, ClipboardPaste, FileUp, Sparkles, Text, Undo2 } from 'lucide-react';
import { memo, useRef, type RefObject } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#page/components/ui/menu.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';
import { cn } from '#page/lib/cn.ts';
import { SCRIPT_ACCEPT } from '#page/lib/files/import-script.ts';
import { CharacterCount } from '#page/speech/composer/character-count.tsx';
import { restoreWithScript, scriptBefore, useUndoReplacing } from '#page/speech/composer/replaced-script.ts';
import { ScriptText } from '#page/speech/composer/script-text.tsx';
import { InsertMenu } from './insert-menu.tsx';
import { useInsertMenu } from './use-insert-menu.ts';
import { useScriptEditing } from './use-script-editing.ts';

/** Puts the caret into the script, once the page has drawn it. */
export const focusScript = (): void =>
  void requestAnimationFrame(() => document.querySelector<HTMLElement>('[data-clone-script]')?.focus());

interface ScriptPanelProps {
  /**
   * Changes just the placeholder: with a name it addresses that voice, without one the general
   * prompt appears.
   */
  voiceName?: string | undefined;
  /** A hint above the script. */
  coachmark?: string | undefined;
  /**
   * Should keep its identity between renders: the panel is memoised, and a new function each time
   * would make it draw again with its parent.
   */
  onUserEdit?: (() => void) | undefined;
}

/** The words to be spoken. */
export const ScriptPanel = memo(function ScriptPanel({ voiceName, coachmark, onUserEdit }: ScriptPanelProps) {
  const { t } = useTranslation();
  // Shared by the editing hook, the insert menu and the undo button, and the place the focus
  // returns to when the paste menu closes.
  const field = useRef<HTMLTextAreaElement>(null);
  // The file input belongs to FileChooser; the import button opens it by clicking it through this
  // ref.
  const files = useRef<HTMLInputElement>(null);
  // Focused when the paste menu has finished opening, and not earlier, as the item isn't ready to
  // take the focus before that.
  const replaceItem = useRef<HTMLDivElement>(null);
  // While script.busy is set, import, paste and the paste options are disabled, so a second one
  // can't be started from these buttons. The insert button isn't tied to it.
  const script = useScriptEditing(field, onUserEdit);
  // A null anchor means the menu is closed. The same value drives aria-expanded, the turned arrow
  // and whether InsertMenu is rendered, so these can't disagree.
  const insertion = useInsertMenu(field);

  // Joins the two hooks: the menu knows just the tag, and the editing hook knows where it goes.
  // The menu is closed first, so it is already on its way out when the text changes.
  function insert(tag: string) {
    insertion.close();
    script.insertTag(tag);
  }

  return (
    <section className="grid grid-cols-[minmax(0,1fr)]">
      <div className="flex flex-wrap items-center gap-x-2">
        <SectionLabel>
          <Text aria-hidden className="turns" />
          {t('clone.text_label')}
        </SectionLabel>
        <div className="ms-auto flex flex-wrap items-center justify-end">
          <UndoReplacing field={field} />
          <FileChooser
            ref={files}
            accept={SCRIPT_ACCEPT}
            label={t('scriptEdit.import')}
            onFile={(file) => void script.importFile(file)}
          />
          <Tool
            disabled={script.busy}
            title="TXT, Markdown, DOC, DOCX, PDF, EPUB"
            onClick={() => files.current?.click()}
          >
            <FileUp aria-hidden />
            {t('scriptEdit.import')}
          </Tool>
          <Tool disabled={script.busy} onClick={() => void script.paste(false)}>
            <ClipboardPaste aria-hidden />
            {t('clone.paste')}
          </Tool>
          <Menu
            onOpenChange={(open) => open && insertion.close()}
            // The kit leaves the first item out when a pointer opens the menu; there is but one thing to do here.
            onOpenChangeComplete={(open) => open && replaceItem.current?.focus()}
          >
            <MenuTrigger
              disabled={script.busy}
              render={
                <Tool
                  size="icon-sm"
                  className="-ms-1 w-6"
                  aria-label={t('scriptEdit.paste_options')}
                  title={t('scriptEdit.paste_options')}
                />
              }
            >
              <ChevronDown aria-hidden />
            </MenuTrigger>
            <MenuContent align="end" aria-label={t('scriptEdit.paste_options')} finalFocus={field}>
              <MenuItem ref={replaceItem} onClick={() => void script.paste(true)}>
                <ClipboardPaste aria-hidden />
                {t('scriptEdit.replace')}
              </MenuItem>
            </MenuContent>
          </Menu>
          <Tool
            ref={insertion.button}
            className="flush-end"
            aria-label={t('clone.insert_token')}
            aria-haspopup="menu"
            aria-expanded={insertion.anchor !== null}
            title={t('clone.insert_token')}
            onClick={insertion.toggle}
          >
            {t('clone.insert')}
            <ChevronDown aria-hidden className={cn('transition-transform', insertion.anchor && 'rotate-180')} />
          </Tool>
        </div>
      </div>
      {coachmark && (
        <output className="flex items-center gap-2 pt-2 text-muted-foreground">
          <Sparkles aria-hidden className="text-icon-muted" />
          {coachmark}
        </output>
      )}
      <div className="pt-2">
        <ScriptText
          data-clone-script
          field={field}
          store={cloneSettingsStore}
          before={scriptBefore}
          className="min-h-28"
          placeholder={voiceName ? t('cloneFlow.prompt_named', { name: voiceName }) : t('clone.prompt_placeholder')}
          onType={(text, undone) => {
            // The menu stands at a fixed point in the window, taken when it was opened. Typing
            // moves the caret away from there, so the menu is closed rather than left behind.
            insertion.close();
            onUserEdit?.();
            // For an undone edit, what belongs to the earlier text is restored before that text
            // goes into the store. Ordinary typing skips this step.
            if (undone) restoreWithScript(text);
            // The field shows what the store holds, so without this line the typed text wouldn't
            // reach the character count or the next take.
            setCloneSetting('text', text);
          }}
          onPaste={(event) => script.onPaste(event)}
          onKeyDown={(event) => insertion.onFieldKeyDown(event)}
        />
      </div>
      <CharacterCount store={cloneSettingsStore} />
      {insertion.anchor && (
        <InsertMenu menu={insertion.menu} anchor={insertion.anchor} onInsert={insert} onClose={insertion.close} />
      )}
    </section>
  );
});

/** A press on it leaves the focus and the selection in the script, where its text is to go. */
const Tool = ({ className, ...props }: ButtonProps) => (
  <Button
    variant="ghost"
    size="sm"
    className={cn(
      'text-muted-foreground hover:text-foreground aria-expanded:bg-transparent aria-expanded:text-foreground',
      className,
    )}
    onMouseDown={(event) => event.preventDefault()}
    {...props}
  />
);

/**
 * Appears in the toolbar just while there is a replacement to take back, and gets the field so
 * that it can return the focus there.
 */
function UndoReplacing({ field }: { field: RefObject<HTMLTextAreaElement | null> }) {
  const { t } = useTranslation();
  const replaced = useUndoReplacing();
  // Nothing was replaced, or it has been taken back already, so the button takes up no room.
  if (!replaced) return null;
  // The button can vanish as soon as the undo has run, and a focus on it would be lost. Sending it
  // to the field afterwards lets a keyboard user go on writing.
  const takeBack = () => {
    replaced.undo();
    field.current?.focus();
  };
  // Two labels, because a replacement can leave the script as it was: keepsScript then picks the
  // wording about the voice, otherwise the general one is used.
  return (
    <Tool onClick={takeBack}>
      <Undo2 aria-hidden className="turns" />
      {t(replaced.keepsScript ? 'scriptEdit.undo_voice' : 'scriptEdit.undo')}
    </Tool>
  );
}
