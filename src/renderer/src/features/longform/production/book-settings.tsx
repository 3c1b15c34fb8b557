/*
 * Edits what goes with a book besides its text: the metadata fields, the cover, the loudness and,
 * where asked for, the pronunciations. Each change goes to the owner through `onChange` as a part
 * of the draft, so the draft stays the one source of what is shown. The cover takes a detour: the
 * file is uploaded first, and then the draft gets the returned path and the file's name. The file
 * itself is kept only in this component, for the preview.
 */
import { ImageIcon, ImagePlus } from 'lucide-react';
import { useRef, useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { metadataFields } from '#page/lib/longform/draft.ts';
import type { BusyPanelProps } from '../shared/panel-props.ts';
import { PanelGroup } from '../shared/panel-group.tsx';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';
import { LexiconSettings } from './lexicon-settings.tsx';
import { LoudnessSettings } from './loudness-settings.tsx';

interface BookSettingsProps extends BusyPanelProps {
  /** A book has its own list of how words are said. */
  pronunciation: boolean;
}

/** What a player shows of the finished file, and how loud it is. */
export function BookSettings({ pronunciation, ...props }: BookSettingsProps) {
  // The panels below get `props` whole, without `pronunciation`, which only decides whether the
  // lexicon is drawn. A metadata edit must spread the old metadata, since the change carries that
  // object as a whole and the other fields would be lost.
  const { draft, disabled, onChange } = props;
  const { t } = useTranslation();
  return (
    <>
      <PanelGroup title={t('audiobook.details')} icon={<ImageIcon />}>
        <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
          {metadataFields.map((field) => (
            <Field key={field}>
              <FieldLabel>{t(`audiobook.meta_${field}`)}</FieldLabel>
              <Input
                dir="auto"
                className="text-page-start"
                value={draft.metadata[field] ?? ''}
                disabled={disabled}
                onValueChange={(text) => onChange({ metadata: { ...draft.metadata, [field]: text } })}
              />
            </Field>
          ))}
          <CoverSetting {...props} />
        </div>
      </PanelGroup>
      <LoudnessSettings {...props} />
      {pronunciation && <LexiconSettings {...props} />}
    </>
  );
}

/**
 * The button opens the file chooser through `picker`. `onFile` looks at `disabled` again, because
 * the panel may have been locked while the system's file dialog was open.
 */
function CoverSetting({ draft: { cover }, disabled, onChange, onBusy }: BusyPanelProps) {
  const { t } = useTranslation();
  const { run, busy, failure, dismiss } = useOneRequest(onBusy);
  /** What was uploaded here. Another book may have been opened since, which has a cover of its own. */
  const [picture, setPicture] = useState<{ path: string; file: File } | null>(null);
  // The picture is shown only while the draft's cover has the path that this upload got. If
  // 'a.png' was uploaded here and a book with the cover 'b.png' is opened, the paths differ and
  // there is no preview, just the name. Removing the cover hides the picture in the same way.
  const preview = useObjectUrl(picture && picture.path === cover?.path ? picture.file : null);
  const picker = useRef<HTMLInputElement>(null);

  const upload = (file: File) =>
    run(async (signal) => {
      const { path } = await apiJson(audiobookRoutes.storeCover, { form: { cover: file }, signal });
      // The result is handed back as a function instead of being applied at once, so draft and
      // preview change together and only when `useOneRequest` calls it. Both take the same `path`,
      // which is what the preview's comparison relies on.
      return () => {
        onChange({ cover: { path, name: file.name } });
        setPicture({ path, file });
      };
    });

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] justify-items-start gap-2">
      {preview && (
        <img src={preview} alt={t('audiobook.cover')} className="h-32 max-w-full rounded-md object-contain" />
      )}
      {cover && (
        <p className="max-w-full truncate text-muted-foreground">
          <bdi>{cover.name}</bdi>
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <Button
          variant="outline"
          size="sm"
          disabled={disabled}
          aria-busy={busy}
          onClick={() => picker.current?.click()}
        >
          <ImagePlus aria-hidden />
          {t('audiobook.cover_add')}
        </Button>
        {cover && (
          <Button variant="ghost" size="sm" disabled={disabled} onClick={() => onChange({ cover: null })}>
            {t('audiobook.cover_remove')}
          </Button>
        )}
      </div>
      <FileChooser
        ref={picker}
        accept="image/png,image/jpeg"
        label={t('audiobook.cover_add')}
        onFile={(file) => disabled || upload(file)}
      />
      {failure && <PipelineFailure fallback={failure} onDismiss={dismiss} className="w-full" />}
    </div>
  );
}
