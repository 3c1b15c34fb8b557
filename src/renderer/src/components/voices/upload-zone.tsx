import { Upload } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { toast } from '#page/lib/toast.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { checkClip, REF_HARD_MAX_SECONDS, setReferenceFile } from '#page/lib/voices/reference-clip.ts';

const EXTENSIONS = ['.mp3', '.wav', '.m4a', '.flac', '.ogg', '.aac', '.webm'];
const ACCEPT = ['audio/*', ...EXTENSIONS].join(',');

/** Systems that don't know a format give its files no type. */
export const isAudioFile = ({ type, name }: File): boolean =>
  type.startsWith('audio/') || EXTENSIONS.some((extension) => name.toLowerCase().endsWith(extension));

/** Told of a clip that would do, when it is not to speak at once. */
type OnAccept = (file: File, durationSeconds: number | null) => void;

/** Takes a picked file as a clip, or says why it can't be one. */
async function pick(file: File, isNewest: () => boolean, onAccept?: OnAccept): Promise<void> {
  if (!isAudioFile(file) || file.size === 0) {
    toast.error(tr(file.size === 0 ? 'tts_errors.no_audio_track' : 'clone.unsupported_audio'));
    return;
  }
  const { ok, durationSeconds } = await (onAccept ? checkClip(file) : setReferenceFile(file));
  if (!isNewest()) return;
  if (ok) {
    onAccept?.(file, durationSeconds);
    return;
  }
  const duration = Math.round(durationSeconds ?? 0);
  toast.error(tr('tts_errors.too_long', { duration, max: REF_HARD_MAX_SECONDS }));
}

/** For a clip that is taken away with the button that had the focus. */
export const focusUploadZone = (): void =>
  void requestAnimationFrame(() => document.querySelector<HTMLElement>('[data-slot=upload-zone]')?.focus());

/** Takes a recording of one person, dropped here or chosen. It speaks from then on, unless the caller wants it. */
export function UploadZone({ onAccept }: { onAccept?: OnAccept }) {
  const { t } = useTranslation();
  const chooser = useRef<HTMLInputElement>(null);
  const newest = useRef<File>(null);
  const take = (file: File) => {
    newest.current = file;
    void pick(file, () => newest.current === file, onAccept);
  };
  const { over, dropProps } = useFileDrop(take);
  // What this zone still measures when it goes is nobody's.
  useEffect(() => () => void (newest.current = null), []);
  return (
    <>
      <input
        ref={chooser}
        type="file"
        accept={ACCEPT}
        hidden
        aria-label={t('clone.upload_audio')}
        onChange={({ currentTarget }) => {
          const [file] = currentTarget.files ?? [];
          // The same file can be chosen again.
          currentTarget.value = '';
          if (file) take(file);
        }}
      />
      <button
        type="button"
        data-slot="upload-zone"
        className={cn(
          'grid min-h-44 w-full cursor-default content-center justify-items-center gap-1.5 rounded-lg border border-dashed border-input p-4 text-center transition-colors hover:bg-muted',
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
