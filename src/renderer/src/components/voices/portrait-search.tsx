/*
 * Searches for portraits by name and hands the chosen one on as a File. A press runs search, which
 * keeps the answer together with the name it was asked for; the thumbnails are drawn straight from
 * the base64 data in that answer. Choosing one runs select, which turns the data into a file, has
 * acceptProfileImage check it and only then calls onSelect. Uploading is left to the caller.
 */
import { Search } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { FoundPictures } from '#shared/wire/gallery.ts';
import * as imageRoutes from '#shared/wire/routes/profile-images.ts';
import { acceptProfileImage } from './profile-image.ts';

/**
 * atob gives a string with one character per byte, so the character codes are the bytes: "/9g="
 * becomes 255, 216. The name and type are fixed, whatever the data holds.
 */
const toFile = (data: string) =>
  new File([Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0))], 'portrait.jpg', { type: 'image/jpeg' });

interface PortraitSearchProps {
  name: string;
  /** Stands at the start of the line. */
  hint: ReactNode;
  onSelect: (file: File) => void;
  disabled?: boolean;
}

/** Looks for pictures by the voice's name. */
export function PortraitSearch({ name, hint, onSelect, disabled = false }: PortraitSearchProps) {
  const { t } = useTranslation();
  const [searching, setSearching] = useState(false);
  const [failed, setFailed] = useState(false);
  // The name is the one searched for, not the current one. Pictures found for "Anna" vanish when
  // the name becomes "Ann" and are back when it is "Anna" again.
  const [found, setFound] = useState<(FoundPictures & { name: string }) | null>(null);

  async function search() {
    setSearching(true);
    setFailed(false);
    // Cleared before the request, so that old pictures don't stand beside the loading label or an
    // error.
    setFound(null);
    try {
      const answer = await apiJson(imageRoutes.search, { query: { name } });
      // This name is from the render in which the button was pressed, so an answer that comes
      // after a renaming is still filed under the old name.
      setFound({ ...answer, name });
    } catch {
      setFailed(true);
    } finally {
      setSearching(false);
    }
  }
  const select = async ({ data }: FoundPictures['images'][number]) => {
    const file = toFile(data);
    // A refused picture has been reported by then, and the others stay on show for another choice.
    // An accepted one closes the results.
    if (!(await acceptProfileImage(file))) return;
    setFound(null);
    onSelect(file);
  };

  // What was found for another name is no longer what is asked for.
  const images = found?.name === name ? found.images : null;
  return (
    <div className="grid gap-2">
      <div className="flex min-h-6 flex-wrap items-center gap-x-2 text-xs text-muted-foreground">
        {hint}
        <DisabledReason reason={name.trim() ? null : t('disabledReason.name_required')} className="ms-auto">
          {(reasonId) => (
            <Button
              variant="ghost"
              size="xs"
              className="ms-auto flush-end text-muted-foreground hover:text-foreground"
              disabled={disabled || searching || !name.trim()}
              aria-busy={searching}
              aria-describedby={reasonId}
              onClick={() => void search()}
            >
              <Search aria-hidden />
              {searching ? t('preferences.loading') : t('profileIdentity.search')}
            </Button>
          )}
        </DisabledReason>
      </div>
      {failed && (
        <p role="alert" className="text-xs text-destructive-foreground">
          {t('profileIdentity.search_failed')}
        </p>
      )}
      {images?.length === 0 && (
        <output className="text-xs text-muted-foreground">{t('profileIdentity.search_empty')}</output>
      )}
      {images && found?.painted && (
        <output className="text-xs text-muted-foreground">{t('profileIdentity.painted')}</output>
      )}
      {images && images.length > 0 && (
        <div className="grid grid-cols-5 gap-1.5">
          {images.map((image, at) => (
            <button
              key={at}
              type="button"
              disabled={disabled}
              title={image.title}
              className="aspect-square overflow-hidden rounded-md"
              onClick={() => void select(image)}
            >
              <img
                src={`data:image/jpeg;base64,${image.data}`}
                alt={image.title || name}
                className="size-full object-cover"
              />
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
