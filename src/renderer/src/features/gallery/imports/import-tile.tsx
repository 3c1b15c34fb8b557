import { Trash2 } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import type { GalleryVoice } from '../use-gallery-voice.ts';
import { UseVoiceButton, VoiceTile } from '../voice-tile.tsx';
import { importsApi, previewOf, type ImportedVoice } from './imports-api.ts';

export const sourceOfImport = ({ id }: ImportedVoice): string => `import:${id}`;

interface ImportTileProps {
  item: ImportedVoice;
  voice: GalleryVoice;
  busy: boolean;
  /** Whether it is to be deleted. */
  asking: boolean;
  onTrim: () => void;
  onAsk: (asking: boolean) => void;
  onDelete: () => void;
}

export function ImportTile({ item, voice, busy, asking, onTrim, onAsk, onDelete }: ImportTileProps) {
  const { t } = useTranslation();
  const { id, name, duration } = item;
  const disabled = busy || voice.adding !== null;
  return (
    <VoiceTile
      name={name}
      words={t('clone.duration_seconds', { seconds: duration.toFixed(1) })}
      sample={{ src: apiPath(previewOf(item)), source: sourceOfImport(item) }}
      question={
        asking && (
          <div
            role="alertdialog"
            aria-label={t('gallery.confirm_delete', { name })}
            className="flex items-center gap-2"
          >
            <span className="min-w-0 flex-1 truncate">{t('gallery.confirm_delete', { name })}</span>
            <Button variant="ghost" size="sm" onClick={() => onAsk(false)}>
              {t('common.cancel')}
            </Button>
            <Button variant="destructive" size="sm" disabled={busy} onClick={onDelete}>
              {t('gallery.delete')}
            </Button>
          </div>
        )
      }
      tools={
        <>
          <UseVoiceButton
            name={name}
            adding={voice.adding === id}
            disabled={disabled}
            onUse={() => void voice.use(id, () => importsApi.save(item))}
          />
          <Button
            variant="ghost"
            size="sm"
            aria-label={`${t('gallery.trim')} ${name}`}
            disabled={disabled}
            onClick={onTrim}
          >
            {t('gallery.trim')}
          </Button>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={`${t('gallery.delete')}: ${name}`}
            title={t('gallery.delete')}
            disabled={disabled}
            onClick={() => onAsk(true)}
          >
            <Trash2 />
          </Button>
        </>
      }
    />
  );
}
