/*
 * Shows a large button that takes a file by drop or by click and hands it to `onFile` either way.
 * `focusUploadZone` finds that button by its `data-slot`, so the selector and the attribute have
 * to stay the same. It waits for the next frame, as the button may not be in the page before React
 * has drawn it.
 */
import { Upload } from 'lucide-react';
import { useRef } from 'react';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { CLIP_ACCEPT } from './use-clip-pick.ts';

/** For a clip that is taken away with the button that had the focus. */
export const focusUploadZone = (): void =>
  void requestAnimationFrame(() => document.querySelector<HTMLElement>('[data-slot=upload-zone]')?.focus());

/** Where a file is dropped or chosen. */
export function UploadZone({ onFile }: { onFile: (file: File) => void }) {
  const { t } = useTranslation();
  const chooser = useRef<HTMLInputElement>(null);
  // The list of accepted kinds goes to the chooser alone. What is dropped reaches `onFile` without
  // being compared with it here, so the receiver has to check the file.
  const { over, dropProps } = useFileDrop(onFile);
  return (
    <>
      <FileChooser ref={chooser} accept={CLIP_ACCEPT} label={t('clone.upload_audio')} onFile={onFile} />
      <button
        type="button"
        data-slot="upload-zone"
        className={cn(
          'grid min-h-52 w-full cursor-default content-center justify-items-center gap-1.5 rounded-lg border border-dashed border-input p-4 text-center transition-colors hover:bg-muted',
          over && 'border-ring bg-muted',
        )}
        onClick={() => chooser.current?.click()}
        {...dropProps}
      >
        <span className="mb-1.5 grid size-12 place-items-center rounded-full bg-secondary">
          <Upload aria-hidden className="size-5" />
        </span>
        <span className="font-medium">{t('clone.drop_audio')}</span>
        <span className="text-xs text-muted-foreground">{t('clone.reference_hint')}</span>
      </button>
    </>
  );
}
