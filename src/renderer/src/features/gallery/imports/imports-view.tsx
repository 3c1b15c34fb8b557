/*
 * Shows the imports page: a form for adding recordings, the films that a search found, and the
 * list of recordings with their trim and delete actions. Choosing to trim replaces the whole page
 * with the editor until the clip is saved or the trimming is cancelled. Requests go through
 * `useImports`, while errors live in the `voice` that the caller passes in, so the list and the
 * editor show the same one. That is why the error is dismissed on the way into the editor and on
 * cancelling out of it.
 */
import { Search, Upload, UserPlus } from 'lucide-react';
import { useRef, useState, type FormEvent } from 'react';
import { SearchField } from '#page/components/search-field.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { TrimAudio } from '#page/components/voices/trim/trim-audio.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isGuest } from '#page/lib/guest.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import type { ImportedVoice } from '#shared/wire/gallery.ts';
import { GalleryList } from '../gallery-list.tsx';
import type { GalleryVoice } from '../use-gallery-voice.ts';
import { FoundFilms } from './found-films.tsx';
import { ImportTile, sourceOfImport } from './import-tile.tsx';
import { previewOf } from './imports-api.ts';
import { useImports, type Imports } from './use-imports.ts';

/** The person's own recordings, out of which voices are cut. */
export function ImportsView({ voice }: { voice: GalleryVoice }) {
  const { t } = useTranslation();
  // `setBox` is the ref of the scrolling element below, and `box` is handed to the list, which
  // needs to know what it scrolls in.
  const [box, setBox] = useScrollBox();
  // The recording in the editor, or null for the ordinary page. It is set back to null after a
  // save only if the upload reports success, so a failed save keeps the editor open with its
  // error.
  const [trimming, setTrimming] = useState<ImportedVoice | null>(null);
  // The recording that the confirm dialog asks about. The dialog is mounted only while this is
  // set, and closing it sets null again.
  const [deleting, setDeleting] = useState<ImportedVoice | null>(null);
  const imports = useImports(voice);
  const { list, busy, message } = imports;

  // This return has to stay below the hooks: React needs the same hooks in the same order on each
  // render, whether or not the editor is open.
  if (trimming)
    return (
      <div className="relative page-scroll flex-1">
        <TrimAudio
          src={previewOf(trimming)}
          name={`${trimming.name} - ${t('gallery.trim')}`}
          busy={busy}
          saveError={voice.error}
          onSave={(clip) => void imports.upload(clip, trimming).then((saved) => saved && setTrimming(null))}
          onCancel={() => {
            // A failed save leaves its message in the shared error, which would otherwise turn up
            // on the gallery page after cancelling.
            voice.dismiss();
            setTrimming(null);
          }}
        />
      </div>
    );
  return (
    <div ref={setBox} className="relative page-scroll flex-1 px-3 pb-6">
      <p className="px-4 pt-5 pb-3 text-muted-foreground">
        {t(isGuest() ? 'gallery.import_file_explainer' : 'gallery.import_explainer')}
      </p>
      <AddForm imports={imports} />
      {message && <output className="block px-4 pb-3">{message}</output>}
      {imports.films.length > 0 && <FoundFilms imports={imports} />}
      <SectionLabel className="px-4 pt-2 pb-2">{t('gallery.my_imports')}</SectionLabel>
      <GalleryList
        voices={list.data ?? []}
        sourceOf={sourceOfImport}
        scrollBox={box}
        loading={list.isPending || busy}
        empty={t('gallery.no_imports')}
        voice={voice}
        listError={list.error}
        onRetry={() => void list.refetch()}
      >
        {(item) => (
          <ImportTile
            item={item}
            voice={voice}
            busy={busy}
            onTrim={() => {
              // Otherwise an older failure, from using a voice for instance, would appear in the
              // editor as if saving the clip had failed.
              voice.dismiss();
              setTrimming(item);
            }}
            onDelete={() => setDeleting(item)}
          />
        )}
      </GalleryList>
      {deleting && (
        <ConfirmDialog
          open
          onOpenChange={() => setDeleting(null)}
          title={t('gallery.delete')}
          description={t('gallery.confirm_delete', { name: deleting.name })}
          confirmLabel={t('gallery.delete')}
          onConfirm={() => imports.remove(deleting)}
        />
      )}
    </div>
  );
}

/**
 * One form with three ways in: typed text goes to `look`, and the two file buttons go to `upload`
 * and `importPersona`. Guests get only the file buttons.
 */
function AddForm({ imports: { busy, look, upload, importPersona } }: { imports: Imports }) {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  // Text of spaces alone becomes empty here, which disables the search button and makes a submit
  // do nothing.
  const words = text.trim();
  async function submit(event: FormEvent) {
    // The browser would otherwise submit the form itself and load the page anew.
    event.preventDefault();
    // The field is emptied only after a link was fetched successfully. Search words stay, so that
    // they can be refined beside their results, and after a failure the text stays for another
    // try.
    if (words && (await look(words)) && /^https?:/i.test(words)) setText('');
  }
  return (
    <form className="flex flex-wrap items-center gap-2 px-4 pb-4" onSubmit={(event) => void submit(event)}>
      {/* What the owner's computer fetches from the web is the owner's choice. */}
      {!isGuest() && (
        <>
          <div className="min-w-64 flex-1 sm:max-w-112">
            <SearchField label={t('gallery.import_placeholder')} value={text} disabled={busy} onValueChange={setText} />
          </div>
          <Button type="submit" variant="outline" disabled={busy || !words} aria-label={t('common.search')}>
            <Search aria-hidden />
          </Button>
        </>
      )}
      <FileButton
        accept="audio/*,video/*"
        disabled={busy}
        label={t('gallery.upload')}
        onFile={(file) => void upload(file)}
      >
        <Upload aria-hidden />
      </FileButton>
      <FileButton
        accept=".kssvoice,.kestrane"
        disabled={busy}
        label={t('gallery.import_persona')}
        onFile={(file) => void importPersona(file)}
      >
        <UserPlus aria-hidden />
      </FileButton>
    </form>
  );
}

interface FileButtonProps {
  accept: string;
  disabled: boolean;
  /**
   * Names both the hidden chooser and the visible button.
   */
  label: string;
  onFile: (file: File) => void;
  children: React.ReactNode;
}

function FileButton({ accept, disabled, label, onFile, children }: FileButtonProps) {
  // The button has no file input of its own: its click is passed on to the chooser's input through
  // this ref, and the chosen file comes back through `onFile`.
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <FileChooser ref={chooser} accept={accept} label={label} onFile={onFile} />
      <Button variant="outline" disabled={disabled} onClick={() => chooser.current?.click()}>
        {children}
        {label}
      </Button>
    </>
  );
}
