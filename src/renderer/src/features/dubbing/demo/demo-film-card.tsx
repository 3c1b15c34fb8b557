/*
 * Shows one film of the comparison: its heading, its player and an editable box with its words.
 * The card holds no text of its own: edits go up through `onWrite` and come back as `written`.
 * Player events are passed to the shared `players` under this card's side, which is how the two
 * cards' films are paired.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { RotateCcw } from 'lucide-react';
import { useId, type ReactNode } from 'react';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiAddress } from '#page/lib/api/client.ts';
import type { DemoFilm } from '#shared/wire/dubbing.ts';
import * as demoRoutes from '#shared/wire/routes/demo-audio.ts';
import type { PairedPlayers, Side } from './paired-players.ts';

interface DemoFilmCardProps {
  film: DemoFilm;
  /**
   * Chooses the tag, the letter A or B, and the slot in `players` that this card's player is
   * registered in.
   */
  side: Side;
  /**
   * Both cards must be given the same object, or neither film would be paired with the other.
   */
  players: PairedPlayers;
  /** The words as somebody has changed them. */
  written: string | undefined;
  /** undefined gives the film's own words back. */
  onWrite: (text: string | undefined) => void;
  /** A tool at the end of the line. */
  end?: ReactNode;
}

/** A film with what is said in it. */
export function DemoFilmCard({ film, side, players, written, onWrite, end }: DemoFilmCardProps) {
  const { t } = useTranslation();
  // Ties the hidden label to the text box. There are two cards on the page, so a fixed id would
  // occur twice.
  const id = useId();
  // `code` is also the player's key: another film gets a fresh player instead of a new source in
  // the old one. Without a `dir` the text box uses 'auto'.
  const { code, label, script, dir } = film;
  const tag = t(side === 'original' ? 'demo.original_tag' : 'demo.dubbed_tag');
  // The button appears only for words that differ from the script: with the script "Hola", "Hola!"
  // shows it and typing "Hola" again hides it. An emptied box stays empty, since only undefined
  // falls back to the script.
  const reset = t('preferences.reset');
  return (
    <section
      aria-label={joinFacts([label, tag])}
      className="grid min-w-0 grid-cols-[minmax(0,1fr)] content-start gap-2"
    >
      <div className="flex h-7 items-center gap-2">
        <Badge variant="secondary" aria-hidden>
          {side === 'original' ? 'A' : 'B'}
        </Badge>
        <bdi className="truncate font-medium">{label}</bdi>
        <span className="truncate text-muted-foreground">{tag}</span>
        <span className="ms-auto flex">
          {written !== undefined && written !== script && (
            <Button
              variant="ghost"
              size="icon-sm"
              title={reset}
              aria-label={t('common.named', { action: reset, name: label })}
              onClick={() => onWrite(undefined)}
            >
              <RotateCcw aria-hidden className="turns" />
            </Button>
          )}
          {end}
        </span>
      </div>
      <VideoPlayer
        key={code}
        controls="compact"
        load="eager"
        source={`dubbing-demo-comparison-${tag}`}
        src={{ src: apiAddress(demoRoutes.film, { path: { video: film.video } }), type: 'video/mp4' }}
        playerRef={players.players[side]}
        onCanPlay={() => players.ready(side)}
        onPlay={() => players.started(side)}
        onPause={() => players.paused(side)}
        onSeeked={(time) => players.sought(side, time)}
      />
      <label htmlFor={id} className="sr-only">
        {label} — {t('dub.transcript')}
      </label>
      <Textarea
        id={id}
        rows={3}
        spellCheck
        lang={code}
        dir={dir ?? 'auto'}
        value={written ?? script}
        onChange={(event) => onWrite(event.currentTarget.value)}
      />
    </section>
  );
}
