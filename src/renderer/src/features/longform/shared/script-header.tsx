import { Eraser, FileInput, FlaskConical, Text } from 'lucide-react';
import { useRef, useState, type ReactNode } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { clearedScriptPatch, scriptSize } from '#page/lib/longform/clear-script.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { DraftPanelProps } from './panel-props.ts';

const ACCEPTED: Record<ProjectMode, string> = {
  stories: '.txt,.md,.srt,.vtt,.epub,.pdf',
  audiobook: '.txt,.md,.epub,.pdf',
};

interface ScriptHeaderProps extends DraftPanelProps {
  mode: ProjectMode;
  onImport: (file: File) => void;
  /** Fills an empty script. */
  onLoadSample?: (() => void) | undefined;
}

export function ScriptHeader({ mode, draft, disabled, onChange, onImport, onLoadSample }: ScriptHeaderProps) {
  const { t } = useTranslation();
  const [question, setQuestion] = useState<{ open: boolean; replaceBy?: File }>({ open: false });
  const picker = useRef<HTMLInputElement>(null);
  const size = scriptSize(mode, draft);
  const pick = (file: File | undefined) => {
    if (!file) return;
    // A manuscript gives way to what is imported; a story keeps its lines.
    if (mode === 'audiobook' && size > 0) setQuestion({ open: true, replaceBy: file });
    else onImport(file);
  };
  const { open, replaceBy: replacing } = question;
  return (
    <div className="flex min-h-(--bar) flex-wrap items-center gap-x-3 py-2">
      <SectionLabel className="text-foreground">
        <Text aria-hidden className="turns text-icon-muted" />
        {t('clone.script')}
      </SectionLabel>
      <p className="min-w-0 flex-1 truncate text-muted-foreground @max-[40rem]:hidden">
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
          onClick={() => setQuestion({ open: true })}
        >
          {t('stories.clearScript')}
        </Tool>
      </div>
      <input
        ref={picker}
        type="file"
        hidden
        accept={ACCEPTED[mode]}
        aria-label={t('audiobook.import')}
        onChange={({ currentTarget }) => {
          pick(currentTarget.files?.[0]);
          // The same file can be picked again.
          currentTarget.value = '';
        }}
      />
      <ConfirmDialog
        open={open}
        // Its words stay while it fades.
        onOpenChange={(next) => setQuestion({ ...question, open: next })}
        title={t(replacing ? 'audiobook.import' : 'stories.clearScript')}
        description={
          replacing
            ? t('audiobook.import_replaces', { name: replacing.name })
            : mode === 'stories'
              ? t('stories.clearConfirm', { count: size })
              : t('stories.clearConfirmScript')
        }
        confirmLabel={t(replacing ? 'audiobook.import_confirm' : 'stories.clearScript')}
        onConfirm={() => (replacing ? onImport(replacing) : onChange(clearedScriptPatch(mode)))}
      />
    </div>
  );
}

const Tool = ({ icon, children, className, ...props }: ButtonProps & { icon: ReactNode }) => (
  <Button variant="ghost" size="sm" className={cn('text-muted-foreground hover:text-foreground', className)} {...props}>
    {icon}
    <span className="@max-[40rem]:sr-only">{children}</span>
  </Button>
);
