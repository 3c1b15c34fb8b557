/*
 * Opens a recording, lets a stretch of it be chosen and heard, and hands that stretch out as a WAV
 * file. TrimAudio shows loading and errors and mounts Trimming once there is a recording, so that
 * the duration is known for its first state. Trimming owns the stretch: the wave and the two
 * number fields read and replace it, and zoom and preview follow it. useClip cuts the preview
 * after a pause, and save takes that clip over if it still fits. Both components hear keys on the
 * document and use isHere to leave alone those that belong elsewhere.
 */
import { ArrowLeft, Maximize2, Repeat, Scan, ZoomIn, ZoomOut } from 'lucide-react';
import {
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
  type ReactNode,
  type RefObject,
} from 'react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import type { OpenRecording } from '#page/lib/audio/open-recording.ts';
import { MAX_TRIM_SECONDS, MIN_TRIM_SECONDS, moveEnd, moveStart, type Stretch } from '#page/lib/audio/trim.ts';
import { toast } from '#page/lib/toast.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { StretchWave } from './stretch-wave.tsx';
import { useRecordingFile } from './use-recording-file.ts';
import { figure } from '#page/lib/format/figure.ts';
import { plainFigure, rounded } from '#page/lib/format/plain-figure.ts';

/** In pixels for each second. */
const MOST_ZOOM = 2000;
/** In pixels: browsers draw nothing wider. */
const WIDEST = 30_000_000;
/** The preview follows once the stretch stays as it is for so long. */
const SETTLED_MS = 200;

/**
 * For header, messages and controls; the wave stays outside of it and takes the full width.
 */
const column = 'mx-auto w-full max-w-(--column,44rem)';

interface TrimAudioProps {
  /** A path of the backend, or a file that was picked here: any recording, or a film for its sound. */
  src: string | Blob;
  /** Of the clip that is cut out, without an ending. */
  name: string;
  /** Why a part has to be chosen. */
  hint?: ReactNode;
  /**
   * While it is true, cancelling, saving, the shortcuts and changes to the stretch are blocked.
   */
  busy?: boolean;
  /**
   * Shown above the wave without unmounting it, so the chosen stretch is still there for another
   * try.
   */
  saveError?: string | null;
  onSave: (clip: File) => void;
  onCancel: () => void;
}

/** Cuts a clip of up to a minute out of a longer recording. */
export function TrimAudio({ src, name, hint, busy = false, saveError, onSave, onCancel }: TrimAudioProps) {
  const { t } = useTranslation();
  // Neither a recording nor an error means that it is still being opened.
  const { recording, error } = useRecordingFile(src);
  const root = useRef<HTMLElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);
  const title = useId();
  // Opening the view puts the focus on its title. The tabIndex of -1 lets the heading take it
  // without becoming a stop for Tab.
  useEffect(() => heading.current?.focus(), []);
  // The listener is attached once on mounting; the effect event still sees the current busy and
  // onCancel. A key that is used gets its default prevented, which tells other listeners that
  // check for it to leave it alone.
  const cancel = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || busy || !isHere(root.current, event)) return;
    event.preventDefault();
    onCancel();
  });
  useEffect(() => listenForKeys((event) => cancel(event)), []);

  return (
    <section ref={root} data-alone aria-labelledby={title} className="grid grid-cols-[minmax(0,1fr)] gap-5 py-6">
      <header className={`${column} grid justify-items-start gap-2`}>
        <IconTool label={t('common.cancel')} size="icon" className="flush-start" disabled={busy} onClick={onCancel}>
          <ArrowLeft className="turns" />
        </IconTool>
        <div className="max-w-full">
          <h2 ref={heading} id={title} tabIndex={-1} className="text-xl font-semibold no-underline">
            {t('trimmer.title')}
          </h2>
          <p dir="auto" className="truncate text-page-start text-muted-foreground">
            {name}
          </p>
          {hint && <p className="text-muted-foreground">{hint}</p>}
        </div>
      </header>
      {saveError && <Callout tone="error" title={saveError} className={column} />}
      {error && <Callout tone="error" title={error} className={column} />}
      {!recording && !error && (
        <output className="grid gap-3">
          <Skeleton className="h-[132px] rounded-none" />
          <span className={`${column} text-muted-foreground`}>{t('trimmer.decoding')}</span>
        </output>
      )}
      {recording && (
        <Trimming recording={recording} name={name} busy={busy} onSave={onSave} onCancel={onCancel} root={root} />
      )}
    </section>
  );
}

/** Not keys that belong to something beside it. */
const isHere = (root: HTMLElement | null, { target, defaultPrevented }: KeyboardEvent) =>
  !defaultPrevented && target instanceof Node && (target === document.body || Boolean(root?.contains(target)));

/** Before the page, which would close something with the same keys. */
function listenForKeys(listener: (event: KeyboardEvent) => void) {
  // Keys bubble up to the document after the elements below have had them, so isHere can tell by
  // defaultPrevented that one was used. The function returned serves as the cleanup of the calling
  // effect.
  document.addEventListener('keydown', listener);
  return () => document.removeEventListener('keydown', listener);
}

interface TrimmingProps extends Required<Pick<TrimAudioProps, 'name' | 'busy' | 'onSave' | 'onCancel'>> {
  recording: OpenRecording;
  /**
   * The whole section, not just this component's part, so that shortcuts also work from the
   * heading, which has the focus at first.
   */
  root: RefObject<HTMLElement | null>;
}

function Trimming({ recording, name, busy: saving, onSave, onCancel, root }: TrimmingProps) {
  const { t } = useTranslation();
  const { duration } = recording;
  // A recording shorter than MAX_TRIM_SECONDS is kept whole at first, a longer one from its
  // beginning up to that length.
  const [stretch, setStretch] = useState<Stretch>({ start: 0, end: Math.min(MAX_TRIM_SECONDS, duration) });
  const [loop, setLoop] = useState(true);
  const player = useRef<HTMLDivElement>(null);
  const zoom = useZoom(duration, stretch);
  // Lags behind the stretch during a drag, which is why it carries the stretch it was cut from.
  const heard = useClip(recording, stretch);
  const preview = useObjectUrl(heard?.clip);
  const [cutting, setCutting] = useState(false);
  // Cutting happens here, saving at the caller once onSave has the file; controls are blocked in
  // both phases.
  const busy = saving || cutting;
  async function save() {
    setCutting(true);
    try {
      // Compared by identity: the preview is used only if it was cut from this very stretch
      // object. Right after a change it still holds the earlier stretch, and saving it would give
      // the wrong part, so a fresh cut is made.
      const clip = heard?.stretch === stretch ? heard.clip : await recording.cut(stretch);
      onSave(new File([clip], `${name}.wav`, { type: 'audio/wav' }));
    } catch {
      // The view stays open with its stretch, so the cut can be tried again.
      toast.error(tr('trimmer.audio_load_failed'));
    } finally {
      setCutting(false);
    }
  }

  const onKey = useEffectEvent((event: KeyboardEvent) => {
    const { target, key, ctrlKey, metaKey, altKey, repeat } = event;
    // Fields and buttons have their own use for these keys: Home moves in a field, and Enter or
    // Space presses a button. The ends of the wave are no buttons, so the shortcuts work while one
    // of them has the focus.
    const isTaken = target instanceof Element && target.closest('input, textarea, button');
    // Combinations with Ctrl, Meta or Alt are left to the browser, such as its own zoom. Shift is
    // let through, because many keyboards need it for the plus sign.
    if (isTaken || busy || ctrlKey || metaKey || altKey || !isHere(root.current, event)) return;
    const keys: Record<string, () => void> = {
      ' ': () => player.current?.querySelector('button')?.click(),
      // Without the check for repeat, an Enter key still held down from before would save by
      // itself.
      Enter: () => !repeat && void save(),
      '+': zoom.in,
      '-': zoom.out,
      Home: zoom.fitAll,
      End: zoom.fitStretch,
    };
    // Keys that are not in the table return below with their default action intact.
    const act = Object.hasOwn(keys, key) ? keys[key] : undefined;
    if (!act) return;
    event.preventDefault();
    act();
  });
  useEffect(() => listenForKeys((event) => onKey(event)), []);

  // The player is keyed by the address of the clip, so each new clip gets a fresh player. Space
  // presses the first button inside the player's box.
  return (
    <>
      <StretchWave
        recording={recording}
        stretch={stretch}
        onChange={setStretch}
        disabled={busy}
        perSecond={zoom.perSecond}
        view={zoom.view}
      />
      <div className={`${column} grid gap-5`}>
        <div className="-mt-2 flex items-center gap-1">
          <IconTool label={t('trimmer.zoom_in')} className="flush-start" onClick={zoom.in}>
            <ZoomIn />
          </IconTool>
          <IconTool label={t('trimmer.zoom_out')} onClick={zoom.out}>
            <ZoomOut />
          </IconTool>
          <IconTool label={t('trimmer.fit_all')} onClick={zoom.fitAll}>
            <Maximize2 />
          </IconTool>
          <Button
            variant="ghost"
            size="sm"
            className="text-muted-foreground hover:text-foreground"
            aria-label={t('trimmer.fit_selection')}
            title={t('trimmer.fit_selection')}
            onClick={zoom.fitStretch}
          >
            <Scan aria-hidden />
            {t('trimmer.fit_sel_btn')}
          </Button>
          <span className="ms-auto font-mono text-xs text-muted-foreground">
            {figure(duration, 2)} {t('trimmer.unit_seconds')}
          </span>
        </div>
        <div className="flex flex-wrap items-end gap-4">
          <Bound
            side="start"
            stretch={stretch}
            most={duration}
            disabled={busy}
            onChange={setStretch}
            move={(from, to) => moveStart(from, to)}
          />
          <Bound
            side="end"
            stretch={stretch}
            most={duration}
            disabled={busy}
            onChange={setStretch}
            move={(from, to) => moveEnd(from, to, duration)}
          />
          <p className="ms-auto pb-1.5 text-muted-foreground tabular-nums">
            {t('trimmer.length_label')}:{' '}
            <span className="font-medium text-foreground">{figure(stretch.end - stretch.start, 2)}</span> /{' '}
            {MAX_TRIM_SECONDS} {t('trimmer.unit_seconds')} · {t('trimmer.length_hint')}
          </p>
        </div>
        <div className="rounded-lg border bg-card">
          <div ref={player} className="flex min-h-16 items-center gap-3 border-b px-4 py-2.5">
            {preview && (
              <WaveformPlayer key={preview} compact loop={loop} src={preview} source="gallery-trim" height={36} />
            )}
            <Toggle size="sm" className="ms-auto" pressed={loop} onPressedChange={setLoop}>
              <Repeat aria-hidden />
              {t('trimmer.loop_preview')}
            </Toggle>
          </div>
          <div className="flex justify-end gap-2 px-4 py-3">
            <Button variant="outline" disabled={busy} onClick={onCancel}>
              {t('common.cancel')}
            </Button>
            <Button disabled={busy} aria-busy={busy} onClick={() => void save()}>
              {busy && <Spinner />}
              {busy ? t('common.loading') : t('trimmer.use_trimmed')}
            </Button>
          </div>
        </div>
      </div>
    </>
  );
}

/** The stretch as it sounds, without a new clip for each pixel of a drag. */
function useClip(recording: OpenRecording, stretch: Stretch) {
  // Null until the first clip is cut and after a cut that failed.
  const [heard, setHeard] = useState<{ stretch: Stretch; clip: Blob } | null>(null);
  useEffect(() => {
    // Clearing the timer stops a cut that has not begun; this flag drops the result of one that
    // has. Changes at 0, 50 and 120 milliseconds lead to a single cut at 320, and an older clip
    // that arrives late can't replace a newer one.
    let current = true;
    const settled = setTimeout(() => {
      recording.cut(stretch).then(
        (clip) => current && setHeard({ stretch, clip }),
        () => current && setHeard(null),
      );
    }, SETTLED_MS);
    return () => {
      current = false;
      clearTimeout(settled);
    };
  }, [recording, stretch]);
  return heard;
}

/**
 * Keeps the scale of the wave and where it is scrolled to. A scale of null means that the whole
 * recording fits, whatever the width.
 */
function useZoom(duration: number, { start, end }: Stretch) {
  const view = useRef<HTMLDivElement>(null);
  const [perSecond, setPerSecond] = useState<number | null>(null);
  /** The moment that is to stand at the left edge. */
  const left = useRef(0);
  // The scroll position can be set only once the box has the width of the new scale; before that,
  // the browser would limit it to the old one. As a layout effect it runs before painting, and the
  // scroll event it causes has the wave drawn again.
  useLayoutEffect(() => {
    if (view.current && perSecond !== null) view.current.scrollLeft = left.current * perSecond;
  }, [perSecond]);

  // Up to 15,000 seconds the limit is 2000 pixels a second. Beyond that the full width decides:
  // ten hours, or 36,000 seconds, allow about 833.
  const most = Math.min(MOST_ZOOM, WIDEST / duration);
  // The 600 stands in while there is no box or it has no width, which keeps the scale above zero.
  const width = () => view.current?.clientWidth || 600;
  const change = (factor: number) => {
    const fitting = width() / duration;
    const now = perSecond ?? fitting;
    // Never below the scale at which everything fits, even where a very short recording puts that
    // above the upper limit. With 60 seconds on 600 pixels the fitting scale is 10: zooming in
    // gives 20, and zooming out from 10 stays at 10.
    const next = Math.max(fitting, Math.min(now * factor, most));
    // What is in the middle stays there.
    const middle = ((view.current?.scrollLeft ?? 0) + width() / 2) / now;
    // In that example the middle is second 30. At a scale of 20, half the view holds 15 seconds,
    // so second 15 goes to the left edge and 30 stays in the middle.
    left.current = middle - width() / 2 / next;
    setPerSecond(next);
  };
  return {
    view,
    perSecond,
    in: () => change(2),
    out: () => change(0.5),
    // Null rather than the fitting scale, so that the wave still fits after the window is resized.
    fitAll: () => setPerSecond(null),
    fitStretch: () => {
      // The stretch fills the view: 20 seconds on 600 pixels give a scale of 30. The minimum
      // length keeps a tiny stretch from driving the scale up.
      const next = Math.min(most, width() / Math.max(MIN_TRIM_SECONDS, end - start));
      left.current = start;
      // An unchanged scale causes no effect to run, so the view is scrolled here directly.
      // Otherwise the button would do nothing after scrolling away at the same scale.
      if (next === perSecond && view.current) view.current.scrollLeft = start * next;
      setPerSecond(next);
    },
  };
}

interface BoundProps {
  side: keyof Stretch;
  stretch: Stretch;
  /**
   * Sets the max attribute of the field; a typed figure is still passed on to move as it is.
   */
  most: number;
  disabled: boolean;
  onChange: (stretch: Stretch) => void;
  /**
   * Takes the second to move to, not a distance as the drags on the wave do.
   */
  move: (from: Stretch, to: number) => Stretch;
}

/** Takes effect with every figure typed, and shows what came of it once it is left. */
function Bound({ side, stretch, most, disabled, onChange, move }: BoundProps) {
  const { t } = useTranslation();
  /** With the stretch as it was: the first figure of a number must not push the other end away. */
  const [typed, setTyped] = useState<{ text: string; from: Stretch } | null>(null);
  return (
    <Field className="w-30" disabled={disabled}>
      <FieldLabel>{t(`trimmer.${side}_label`)}</FieldLabel>
      <Input
        type="number"
        min={0}
        max={rounded(most, 2)}
        step={0.01}
        className="tabular-nums"
        value={typed?.text ?? plainFigure(stretch[side], 2)}
        onValueChange={(text) => {
          // Each figure is applied to the stretch from before typing. With 20 to 40 and 35 typed
          // as the end, the 3 asks for an end at 3 for a moment, but the 35 starts from 20 to 40
          // again, so the start is back at 20.
          const from = typed?.from ?? stretch;
          setTyped({ text, from });
          const seconds = Number.parseFloat(text);
          // An emptied field parses to NaN and changes nothing: the last stretch stays, and
          // leaving the field shows its figure again.
          if (Number.isFinite(seconds)) onChange(move(from, seconds));
        }}
        onBlur={() => setTyped(null)}
        // It may stand in a form, which this would send.
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      />
    </Field>
  );
}
