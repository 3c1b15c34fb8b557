import { AudioWaveform, X } from 'lucide-react';
import { focusUploadZone } from '#page/components/voices/upload-zone.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { clearReference, takeUpClip, useClipAside } from '#page/lib/voices/reference-clip.ts';

/** The clip that gave way to a saved voice, to go on with. */
export function UnsavedClip() {
  const { t } = useTranslation();
  const clip = useClipAside();
  if (!clip) return null;
  const { file, durationSeconds } = clip;
  const length = durationSeconds !== null && t('clone.duration_seconds', { seconds: durationSeconds.toFixed(1) });
  const remove = () => {
    clearReference();
    focusUploadZone();
  };
  return (
    <div className="relative flex h-17 items-center gap-3 rounded-lg border bg-card px-3 transition-colors hover:bg-muted">
      <button
        type="button"
        aria-label={`${t('cloneFlow.resume_clip')}: ${file.name}`}
        className="absolute inset-0 cursor-default rounded-lg"
        onClick={() => takeUpClip(clip)}
      />
      <span className="pointer-events-none grid size-10 shrink-0 place-items-center rounded-full bg-secondary">
        <AudioWaveform aria-hidden className="size-4" />
      </span>
      <span className="pointer-events-none min-w-0 flex-1">
        <span className="block truncate font-medium">{t('cloneFlow.resume_clip')}</span>
        <span className="block truncate text-xs text-muted-foreground">
          <bdi>{file.name}</bdi>
          {length && ` · ${length}`}
        </span>
      </span>
      <IconTool label={t('clone.clear')} className="relative" onClick={remove}>
        <X />
      </IconTool>
    </div>
  );
}
