/*
 * Collects the films for the next order, by file chooser or by drop, and lists them with their
 * sizes. Both ways end in addVideos, which sorts out what isn't a video, and the list itself lives
 * in the batch order rather than here. While an order is being sent, the buttons are disabled and
 * the drop area isn't highlighted.
 */
import { Film, Upload, X } from 'lucide-react';
import type { RefObject } from 'react';
import { acceptEndings, FILM_ENDINGS } from '#shared/utils/media-endings.ts';
import { MIB } from '#shared/utils/sizes.ts';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { addVideos, changeOrder, useBatchOrder } from './order.ts';
import { figure } from '#page/lib/format/figure.ts';

const ACCEPTED = `video/*,${acceptEndings(FILM_ENDINGS)}`;

/** The films that go to the queue next. */
export function OrderedFilms({ chooser }: { chooser: RefObject<HTMLInputElement | null> }) {
  const { t } = useTranslation();
  const { files, languages, sending } = useBatchOrder();
  // The drop handlers go on the whole section, so a film may also be dropped on the list, not just
  // inside the dashed box. addVideos ignores files while an order is being sent, which is why the
  // highlight is held back then too.
  const { over, dropProps } = useFileDrop((_, all) => addVideos(all));
  // A film is removed by its position, because the same one may be listed twice and filtering by
  // name would drop both. toSpliced returns a new array and leaves the stored one untouched. The
  // estimate multiplies films by languages: 3 films into 2 languages are given as 6.
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2" {...dropProps}>
      <FileChooser
        ref={chooser}
        accept={ACCEPTED}
        label={t('batch.file_input_label')}
        multiple
        onFile={(_, all) => addVideos(all)}
      />
      <div
        className={cn(
          'grid justify-items-center rounded-lg border border-dashed border-input p-3.5 transition-colors',
          over && !sending && 'border-ring bg-muted',
        )}
      >
        <Button variant="outline" disabled={sending} onClick={() => chooser.current?.click()}>
          <Upload aria-hidden />
          {t('batch.add_videos')}
        </Button>
      </div>
      {files.length === 0 ? (
        <p className="text-xs text-muted-foreground">{t('batch.drop_hint')}</p>
      ) : (
        <>
          <ul className="grid grid-cols-[minmax(0,1fr)]">
            {files.map((file, at) => (
              // The same film may be there twice.
              <li key={`${at} ${file.name}`} className="flex min-h-9 items-center gap-2 [&>svg]:text-icon-muted">
                <Film aria-hidden />
                <span dir="auto" title={file.name} className="min-w-0 flex-1 truncate text-page-start">
                  {file.name}
                </span>
                <span className="text-xs text-muted-foreground tabular-nums">
                  {t('batch.file_size_mb', { size: figure(file.size / MIB, 1) })}
                </span>
                <IconTool
                  label={t('common.named', { action: t('batch.delete'), name: file.name })}
                  disabled={sending}
                  className="flush-end"
                  onClick={() => changeOrder({ files: files.toSpliced(at, 1) })}
                >
                  <X />
                </IconTool>
              </li>
            ))}
          </ul>
          <p className="text-xs text-muted-foreground">
            {t('batch.estimate', {
              videos: files.length,
              langs: languages.length,
              jobs: files.length * languages.length,
            })}
          </p>
        </>
      )}
    </section>
  );
}
