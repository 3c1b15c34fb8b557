/*
 * Draws the tile of an imported voice, with its length, a preview and buttons to use, trim, send
 * elsewhere or delete it. Using it saves the import first through voice.use; trimming and deleting
 * are left to the parent's handlers.
 */
import { Trash2 } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { ImportedVoice } from '#shared/wire/gallery.ts';
import type { GalleryVoice } from '../use-gallery-voice.ts';
import { VoiceDestinations } from '../voice-destinations.tsx';
import { UseVoiceButton, VoiceTile } from '../voice-tile.tsx';
import { importsApi, previewOf } from './imports-api.ts';
import { figure } from '#page/lib/format/figure.ts';

/**
 * The prefix keeps the preview's source apart from those of other voices that may have the same
 * id.
 */
export const sourceOfImport = ({ id }: ImportedVoice): string => `import:${id}`;

interface ImportTileProps {
  item: ImportedVoice;
  voice: GalleryVoice;
  busy: boolean;
  onTrim: () => void;
  onDelete: () => void;
}

export function ImportTile({ item, voice, busy, onTrim, onDelete }: ImportTileProps) {
  const { t } = useTranslation();
  const { id, name, duration } = item;
  // Locked by the parent's own work as well as by any voice being added, so an import is not
  // trimmed or deleted from here while it is being saved.
  const disabled = busy || voice.adding !== null;
  // The bare id is the key here, not the prefixed source, and the button's comparison with
  // voice.adding has to use the same one to show progress.
  const speak = (target?: ProjectMode) => void voice.use(id, () => importsApi.save(item), { target });
  return (
    <VoiceTile
      name={name}
      words={t('clone.duration_seconds', { seconds: figure(duration, 1) })}
      sample={{ src: apiPath(previewOf(item)), source: sourceOfImport(item) }}
      tools={
        <>
          <UseVoiceButton name={name} adding={voice.adding === id} disabled={disabled} onUse={() => speak()} />
          <Button
            variant="ghost"
            size="sm"
            aria-label={t('common.named', { action: t('gallery.trim'), name })}
            disabled={disabled}
            onClick={onTrim}
          >
            {t('gallery.trim')}
          </Button>
          <VoiceDestinations disabled={disabled} onChoose={speak} />
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={t('common.named', { action: t('gallery.delete'), name })}
            title={t('gallery.delete')}
            disabled={disabled}
            onClick={onDelete}
          >
            <Trash2 />
          </Button>
        </>
      }
    />
  );
}
