/*
 * Plays the film, or the recording, with one sound track at a time, and lets a segmented bar
 * switch between the original and each dub. The chosen track lives in the shared dub view, while
 * the address to play is worked out at each render from the dub session and that track. When the
 * address changes, the effect's cleanup notes position and play state, and the player's next
 * can-play event puts them back. Below the bar, a short clip from the same view state gets a
 * player of its own until it is closed.
 */
import { Headphones, X } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import { playQuietly, type Player } from '#page/components/media/studio-media-player.tsx';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { ORIGINAL } from '#page/lib/dubbing/export-preferences.ts';
import { apiAddress } from '#page/lib/api/client.ts';
import * as exportRoutes from '#shared/wire/routes/dub/exports.ts';
import { cn } from '#page/lib/cn.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { FILM_PLAYER } from '../view/line-preview.ts';
import { trackSource } from './track-address.ts';
import { dubView, setClip, useDubView } from '../view/dub-view.ts';
import { useWarmedTracks } from './warm-tracks.ts';

/** In view while the settings below it scroll, where the panel beside the lines is high enough for both. */
const STAYS = '-top-3 z-10 [@container_dub_(min-width:40rem)_and_(min-height:36rem)]:sticky';
/** An upright film leaves room for the settings, too. Above the lines the panel is lower. */
const ROOM_LEFT = [
  '[--highest:24cqh] @min-[40rem]/dub:[--highest:40cqh]',
  '[&_[data-media-player]:not([data-fullscreen])_:is(video,[data-media-provider])]:max-h-(--highest)',
];

/** The film, which goes on where it stood when its sound is switched or made anew. */
export function FilmPreview() {
  const { t } = useTranslation();
  const jobId = useDub((session) => session.jobId);
  const inputType = useDub((session) => session.inputType);
  const filename = useDub((session) => session.filename);
  const fingerprintsByLang = useDub((session) => session.fingerprintsByLang);
  const rendersByLang = useDub((session) => session.rendersByLang);
  const tracks = useDub((session) => session.tracks);
  const chosen = useDubView((view) => view.track);
  // The chosen language may have left the session's tracks. The original then plays, but the
  // choice in the view stays as it was, so with "de" chosen and tracks going from ["de"] to [] and
  // back, "de" is selected again.
  const track = tracks.includes(chosen) ? chosen : ORIGINAL;
  // Calling this also starts the requests ahead of time; the set it gives only decides which
  // buttons show a spinner.
  const preparing = useWarmedTracks();
  const player = useRef<Player>(null);
  // Null means that there is nothing to restore. The effect's cleanup fills it and onCanPlay
  // empties it. It is a ref because neither step needs a render.
  const handOver = useRef<{ time: number; play: boolean } | null>(null);
  // The fingerprints and the render of the language go into a dub's address, so a dub that is made
  // anew changes the address just as a switch of tracks does, and takes the same path through the
  // hand-over.
  const source = trackSource({ jobId, inputType, filename, fingerprintsByLang, rendersByLang }, track);
  // Audio gives a plain string and a dubbed film a new object at each render. The effect below
  // needs a string that compares by value, or its cleanup would run at renders that change
  // nothing.
  const address = typeof source === 'string' ? source : source.src;

  useLayoutEffect(() => {
    // This holds the ref object and not the player in it, so the cleanup reads whichever player is
    // there at that moment.
    const shown = player;
    return () => {
      const { currentTime = 0, paused = true } = shown.current ?? {};
      // Only the first note counts until a player has taken it. With the film playing at 42 s and
      // two quick switches, the second cleanup may meet a player that hasn't loaded and stands at
      // 0, paused; the 42 s and the playing state are kept. A time that isn't finite becomes 0.
      handOver.current ??= { time: Number.isFinite(currentTime) ? currentTime : 0, play: !paused };
    };
  }, [address]);

  function onCanPlay() {
    const from = handOver.current;
    // Emptied before anything else, since a media element can report can-play again, after a seek
    // for instance, and a note that was still there would throw the viewer back.
    handOver.current = null;
    if (!from || !player.current) return;
    const { duration } = player.current;
    // A new track can be shorter: 95 s in a track of 90 s becomes 90. An unknown duration (NaN) or
    // 0 fails the comparison, and the time is then used uncapped.
    player.current.currentTime = duration > 0 ? Math.min(from.time, duration) : from.time;
    // A film that was paused stays paused; only one that was running is started again.
    if (from.play) playQuietly(player.current);
  }
  return (
    <section aria-label={t('dub.preview')} className={cn('grid gap-2 bg-sidebar pb-2', STAYS, ROOM_LEFT)}>
      {inputType === 'audio' ? (
        <WaveformPlayer
          compact
          showWaveform={false}
          source={FILM_PLAYER}
          src={address}
          playerRef={player}
          onCanPlay={onCanPlay}
        />
      ) : (
        <VideoPlayer
          source={FILM_PLAYER}
          src={source}
          load="visible"
          poster={apiAddress(exportRoutes.poster, { path: { id: jobId ?? '' } })}
          playerRef={player}
          onCanPlay={onCanPlay}
        />
      )}
      <RadioBar
        variant="segmented"
        aria-label={t('dub.preview')}
        className="h-auto w-full flex-wrap"
        value={track}
        onValueChange={(next) => dubView.setState({ track: next })}
      >
        <RadioBarItem value={ORIGINAL} className="h-6.5 min-w-fit flex-auto">
          {t('dub.original_audio')}
        </RadioBarItem>
        {tracks.map((code) => (
          <RadioBarItem key={code} value={code} className="h-6.5 min-w-fit flex-auto">
            {t('dub.dubbed_audio', { code })}
            {preparing.has(code) && <Spinner aria-label={t('common.loading')} />}
          </RadioBarItem>
        ))}
      </RadioBar>
      <LineClip />
    </section>
  );
}

/**
 * The clip's address is the key of its player, so another clip mounts a fresh player that starts
 * by itself instead of going on with the last one's state. Closing sets the clip to null, which
 * takes the whole box away.
 */
function LineClip() {
  const { t } = useTranslation();
  const clip = useDubView((view) => view.clip);
  if (!clip) return null;
  return (
    <div className="grid gap-1 rounded-lg border p-2">
      <div className="flex items-center gap-1.5 text-muted-foreground">
        <Headphones aria-hidden className="size-3.5" />
        <span className="me-auto">{t('dub.live_preview')}</span>
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={t('common.close')}
          title={t('common.close')}
          onClick={() => setClip(null)}
        >
          <X aria-hidden />
        </Button>
      </div>
      <WaveformPlayer key={clip.url} compact autoPlay height={24} src={clip.url} source="dub-segment-preview" />
    </div>
  );
}
