/*
 * Puts an original film beside one of its dubs, with a language picker and a switch for playing
 * them in step. The outer component waits for the manifest and renders the comparison only if
 * there is a dub. The comparison holds the chosen language, the edited words and one PairedPlayers
 * object, which both cards report to. Trying, editing and dismissing are left to the parent's
 * callbacks.
 */
import { Film, Pencil, Play, X } from 'lucide-react';
import { useId, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import type { DemoFilm } from '#shared/wire/dubbing.ts';
import { DemoFilmCard } from './demo-film-card.tsx';
import { useDemoManifest } from './demo-manifest.ts';
import { PairedPlayers } from './paired-players.ts';

interface DubbingDemoProps {
  /** For a film of one's own. */
  onTry: () => void;
  /** Opens a film of the demo as a dub. */
  onEdit: (film: DemoFilm) => Promise<void>;
  onDismiss: () => void;
}

/** Lets a film be compared with its dubs. Where there is none to show, it isn't there. */
export function DubbingDemo(props: DubbingDemoProps) {
  const { t } = useTranslation();
  const { data: manifest, isLoading } = useDemoManifest();
  if (isLoading)
    return (
      <p className="flex items-center gap-2 text-muted-foreground">
        <Spinner />
        {t('demo.dubbing_loading')}
      </p>
    );
  // Undefined when the manifest is absent or lists no dubs; in both cases nothing is rendered.
  const [first] = manifest?.dubbed ?? [];
  return manifest && first ? <Comparison {...props} {...manifest} first={first} /> : null;
}

/**
 * `source` and `dubbed` come from spreading the manifest. `first` is passed separately, already
 * checked, so that there is always a film to fall back on.
 */
interface ComparisonProps extends DubbingDemoProps {
  source: DemoFilm;
  dubbed: readonly DemoFilm[];
  first: DemoFilm;
}

function Comparison({ source, dubbed, first, onTry, onEdit, onDismiss }: ComparisonProps) {
  const { t } = useTranslation();
  // The initialiser runs once per mount, so both cards keep the same object over all renders. Made
  // directly in the body, it would be replaced on each render and lose its players.
  const [players] = useState(() => new PairedPlayers());
  const [inStep, setInStep] = useState(true);
  // Only a preference: it need not be among the dubs.
  const [language, setLanguage] = useState('es');
  // Kept by language code, so the words edited for one dub are still there after a look at
  // another.
  const [written, setWritten] = useState<Record<string, string | undefined>>({});
  const [opening, setOpening] = useState(false);
  const switchId = useId();
  // With dubs in 'fr' and 'de' only, 'es' finds nothing and the first, 'fr', is shown. Compare
  // with `film.code` rather than `language` to know what is on screen.
  const film = dubbed.find(({ code }) => code === language) ?? first;

  function show(code: string | undefined) {
    // Pressing the chosen language again can empty the group's value, and `code` is then
    // undefined. Ignoring that keeps one language chosen.
    if (!code || code === film.code) return;
    // Told before the language changes, while the old dub's player is still mounted; the new code
    // then gives the card a new player.
    players.exchange();
    setLanguage(code);
  }
  function keepInStep(next: boolean) {
    // The switch is held twice: `players` acts on it, and the state only redraws it. Both have to
    // be set together.
    players.keepInStep(next);
    setInStep(next);
  }
  const edit = () =>
    runRendererTask('Edit dubbing demo', async () => {
      // Disables the edit button until `onEdit` has settled, so the same film can't be opened
      // twice at once. The `finally` frees it after a failure too, and the error goes on to
      // runRendererTask.
      setOpening(true);
      try {
        await onEdit(film);
      } finally {
        setOpening(false);
      }
    });
  // Gives each card a writer bound to its film's code. The update builds on the latest record, so
  // the words of other languages are kept; writing undefined returns a film to its own script.
  const write = (code: string) => (text: string | undefined) => setWritten((all) => ({ ...all, [code]: text }));
  const editLabel = t('clone.edit');
  return (
    <section
      aria-label={t('demo.dubbing_title')}
      className="@container/demo mt-8 grid w-full grid-cols-[minmax(0,1fr)] gap-4 border-t pt-6"
    >
      <div className="flex items-center gap-3">
        <Film aria-hidden className="size-4 shrink-0 text-icon-muted" />
        <div className="me-auto min-w-0">
          <h3 className="truncate font-medium">{t('demo.dubbing_title')}</h3>
          <p className="truncate text-xs text-muted-foreground">{t('demo.dubbing_picker')}</p>
        </div>
        <Button variant="outline" size="sm" title={t('demo.dubbing_cta')} onClick={onTry}>
          <Play aria-hidden className="solid" />
          <span className="@max-[560px]/demo:sr-only">{t('demo.dubbing_cta')}</span>
        </Button>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={t('demo.dubbing_dismiss')}
          title={t('demo.dubbing_dismiss')}
          onClick={onDismiss}
        >
          <X aria-hidden />
        </Button>
      </div>
      <div className="flex flex-wrap items-center gap-3">
        <ToggleGroup
          aria-label={t('demo.dubbing_picker')}
          size="sm"
          value={[film.code]}
          onValueChange={([code]) => show(code)}
          className="flex-wrap"
        >
          {dubbed.map(({ code, label }) => (
            <ToggleGroupItem key={code} value={code} lang={code}>
              {label}
            </ToggleGroupItem>
          ))}
        </ToggleGroup>
        <span className="ms-auto flex items-center gap-2">
          <label htmlFor={switchId} className="text-muted-foreground">
            {t('demo.dubbing_sync')}
          </label>
          <Switch id={switchId} size="sm" checked={inStep} onCheckedChange={keepInStep} />
        </span>
      </div>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4 min-[1100px]:grid-cols-2">
        <DemoFilmCard
          film={source}
          side="original"
          players={players}
          written={written[source.code]}
          onWrite={write(source.code)}
        />
        <DemoFilmCard
          film={film}
          side="dubbed"
          players={players}
          written={written[film.code]}
          onWrite={write(film.code)}
          end={
            <Button
              variant="ghost"
              size="sm"
              className="flush-end"
              aria-label={t('common.named', { action: editLabel, name: film.label })}
              disabled={opening}
              aria-busy={opening}
              onClick={edit}
            >
              {opening ? <Spinner /> : <Pencil aria-hidden />}
              {editLabel}
            </Button>
          }
        />
      </div>
    </section>
  );
}
