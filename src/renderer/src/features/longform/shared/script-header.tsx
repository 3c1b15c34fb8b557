/*
 * Draws the line above the script, with tools to load a sample, import a file and clear the text.
 * The size of the script steers two of them: at 0 the sample is offered and clearing is disabled.
 * An import starts with a click passed on to the file input, and the chosen file goes to
 * `onImport`. Clearing changes nothing until the dialog is confirmed; then a patch goes to
 * `onChange`.
 */
import { Eraser, FileInput, FlaskConical, Text } from 'lucide-react';
import { useRef, useState, type ReactNode } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { clearedScriptPatch, scriptSize } from '#page/lib/longform/clear-script.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { DraftPanelProps } from './panel-props.ts';

/**
 * Stories also take the subtitle formats `.srt` and `.vtt`. Browsers treat such a list as a hint
 * that can be got round in the file dialog, so `onImport` may still receive another kind of file.
 */
const ACCEPTED: Record<ProjectMode, string> = {
  stories: '.txt,.md,.srt,.vtt,.epub,.pdf',
  audiobook: '.txt,.md,.epub,.pdf',
};

interface ScriptHeaderProps extends DraftPanelProps {
  mode: ProjectMode;
  /**
   * Gets the file unread. Nothing in the script has been replaced at this point.
   */
  onImport: (file: File) => void;
  /** Fills an empty script. */
  onLoadSample?: (() => void) | undefined;
}

export function ScriptHeader({ mode, draft, disabled, onChange, onImport, onLoadSample }: ScriptHeaderProps) {
  const { t } = useTranslation();
  const [clearing, setClearing] = useState(false);
  // Null until the chooser is mounted, hence the optional call in the click handler.
  const picker = useRef<HTMLInputElement>(null);
  // For stories this number also appears in the question before clearing. For an audiobook it only
  // matters whether it is 0.
  const size = scriptSize(mode, draft);
  return (
    <div className="flex min-h-(--bar) flex-wrap items-center gap-x-3 py-2">
      <SectionLabel className="text-foreground">
        <Text aria-hidden className="turns text-icon-muted" />
        {t('clone.script')}
      </SectionLabel>
      <p className="min-w-0 flex-1 leading-4.5 text-pretty text-muted-foreground @max-[40rem]:hidden">
        {t(mode === 'stories' ? 'stories.scriptSubtitle' : 'audiobook.subtitle')}
      </p>
      <div className="ms-auto flex">
        {onLoadSample && size === 0 && (
          <Tool
            icon={<FlaskConical />}
            title={t('audiobook.load_sample_hint')}
            disabled={disabled}
            onClick={onLoadSample}
          >
            {t('audiobook.load_sample')}
          </Tool>
        )}
        <Tool icon={<FileInput />} disabled={disabled} onClick={() => picker.current?.click()}>
          {t('audiobook.import')}
        </Tool>
        <Tool
          icon={<Eraser />}
          className="flush-end"
          title={t('stories.clearScriptHint')}
          disabled={disabled || size === 0}
          onClick={() => setClearing(true)}
        >
          {t('stories.clearScript')}
        </Tool>
      </div>
      <FileChooser ref={picker} accept={ACCEPTED[mode]} label={t('audiobook.import')} onFile={onImport} />
      <ConfirmDialog
        open={clearing}
        onOpenChange={setClearing}
        title={t('stories.clearScript')}
        description={mode === 'stories' ? t('stories.clearConfirm', { count: size }) : t('stories.clearConfirmScript')}
        confirmLabel={t('stories.clearScript')}
        onConfirm={() => onChange(clearedScriptPatch(mode))}
      />
    </div>
  );
}

/**
 * In a narrow container the words are hidden from sight but stay in the page, so a button showing
 * only its icon keeps its name for screen readers. Replacing that class with one that removes the
 * text would leave it nameless.
 */
const Tool = ({ icon, children, className, ...props }: ButtonProps & { icon: ReactNode }) => (
  <Button variant="ghost" size="sm" className={cn('text-muted-foreground hover:text-foreground', className)} {...props}>
    {icon}
    <span className="@max-[40rem]:sr-only">{children}</span>
  </Button>
);
