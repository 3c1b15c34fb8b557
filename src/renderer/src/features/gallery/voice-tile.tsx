/*
 * Lays out one voice of the gallery as a tile of fixed height, and supplies two buttons that can
 * be put into it. The tile knows nothing of where a voice comes from: portrait, mark, credit, star
 * and tools are slots that the caller fills. `StarButton` reads and changes the shared favourites
 * itself, while `UseVoiceButton` only reports clicks and is told its state.
 */
import { Star } from 'lucide-react';
import type { ReactNode } from 'react';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { toggleFavorite, useFavorites } from '#page/lib/voices/favorites.ts';
import { withCapital } from '#shared/utils/with-capital.ts';

interface VoiceTileProps {
  name: string;
  portrait?: ReactNode;
  /** Beside the name. */
  mark?: ReactNode;
  /** What the voice is like, or says; room is kept for two lines. */
  words: string;
  /** Who made it, and under which terms. */
  credit?: ReactNode;
  /**
   * Spread as it is into the preview button, so these names must match that button's props.
   */
  sample: { src: string; source: string; fallbackSrc?: string | undefined };
  star?: ReactNode;
  /** What can be done with it: seen under the pointer and with the focus, so that the faces stand alone. */
  tools: ReactNode;
}

/** One voice of the gallery, to be listened to. */
export function VoiceTile({ name, portrait, mark, words, credit, sample, star, tools }: VoiceTileProps) {
  // The height is fixed, so the text has to fit: the words get one line when a credit stands below
  // them and two when there is none. The full text stays in the title.
  return (
    <article
      aria-label={name}
      className="pointable m-0.5 flex h-34 gap-4 rounded-lg px-3.5 py-4 hover:bg-muted has-focus-visible:bg-muted"
    >
      {portrait}
      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex h-6 items-center gap-2">
          <h3 dir="auto" title={name} className="truncate text-base font-semibold">
            {name}
          </h3>
          {mark}
          <span className="ms-auto">{star}</span>
        </div>
        <div className="min-h-0 flex-1 text-muted-foreground">
          <p dir="auto" title={words} className={cn('text-page-start', credit ? 'truncate' : 'line-clamp-2')}>
            {withCapital(words)}
          </p>
          {credit}
        </div>
        <div className="flex items-center gap-1">
          <AudioPreviewButton wave name={name} {...sample} />
          <div className="flex min-w-0 items-center gap-0.5 on-pointing">{tools}</div>
        </div>
      </div>
    </article>
  );
}

/** A star stays in sight once it is set. */
export function StarButton({ label, entry }: { label: string; entry: string }) {
  // `entry` must be the same string each time for the same voice, because both this lookup and the
  // toggle go by it.
  const starred = useFavorites().includes(entry);
  return (
    <Button
      variant="ghost"
      size="icon-xs"
      aria-label={label}
      aria-pressed={starred}
      title={label}
      className={cn(
        'aria-pressed:bg-transparent',
        starred ? 'text-warning-foreground [&_svg]:fill-current' : 'on-pointing',
      )}
      onClick={() => toggleFavorite(entry)}
    >
      <Star />
    </Button>
  );
}

interface UseButtonProps {
  name: string;
  /**
   * True for the voice that is being saved; it changes the label and shows the spinner but doesn't
   * disable the button, which is up to `disabled`.
   */
  adding: boolean;
  disabled: boolean;
  onUse: () => void;
}

/**
 * The visible label is the same on each tile, so the accessible name adds the voice's name to it.
 * The button can still be focused when disabled, so that keyboard users don't lose their place
 * when saving begins.
 */
export function UseVoiceButton({ name, adding, disabled, onUse }: UseButtonProps) {
  const { t } = useTranslation();
  const label = t(adding ? 'gallery.saving' : 'gallery.use_voice');
  return (
    <Button
      variant="outline"
      size="sm"
      className="min-w-0 shrink [--pad:0.5rem]"
      title={label}
      aria-label={t('common.named', { action: label, name })}
      aria-busy={adding || undefined}
      disabled={disabled}
      focusableWhenDisabled
      onClick={onUse}
    >
      {adding && <Spinner />}
      <span className="truncate">{label}</span>
    </Button>
  );
}
