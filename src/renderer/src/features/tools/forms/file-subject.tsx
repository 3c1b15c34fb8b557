/*
 * Lets a media file be named in two ways: a typed path goes out as text through onPath, while a
 * file picked or dropped goes out as a File object through onFile. Choosing and dropping end in
 * the same function, so one check of the disabled state covers both. Nothing is kept here, since
 * the path belongs to the parent and is only shown again from its props.
 */
import { FileUp } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';

interface FileSubjectProps {
  path: string;
  disabled: boolean;
  onPath: (path: string) => void;
  onFile: (file: File) => void;
}

/** A file of the backend's computer by its path, or one that is chosen or dropped here. */
export function FileSubject({ path, disabled, onPath, onFile }: FileSubjectProps) {
  const { t } = useTranslation();
  const chooser = useRef<HTMLInputElement>(null);
  const take = (file: File) => {
    // The path field and the button are disabled by themselves, but the box around them still
    // receives drops, so a file that lands during a request is ignored here.
    if (!disabled) onFile(file);
  };
  const { over, dropProps } = useFileDrop(take);
  return (
    <div
      role="presentation"
      className={cn('-m-3 rounded-lg p-3', over && 'bg-muted outline outline-ring outline-dashed')}
      {...dropProps}
    >
      <FileChooser ref={chooser} accept="" label={t('clone.upload_audio')} onFile={take} />
      <Field>
        <FieldLabel>{t('tools.absolute_path')}</FieldLabel>
        <div className="flex flex-wrap gap-2">
          <Input
            dir="ltr"
            spellCheck={false}
            className="min-w-48 flex-1"
            placeholder={t('tools.probe_placeholder')}
            value={path}
            disabled={disabled}
            onValueChange={onPath}
          />
          <Button variant="outline" disabled={disabled} onClick={() => chooser.current?.click()}>
            <FileUp aria-hidden />
            {t('clone.upload_audio')}
          </Button>
        </div>
      </Field>
    </div>
  );
}
