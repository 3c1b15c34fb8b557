/*
 * Shows the sample dictations as rows that can be heard and transcribed on request. A query finds
 * out which recordings the backend offers, and a readiness check decides between the rows, the
 * model setup in their place, and nothing at all. A replay fetches a recording, posts it for
 * transcription and files the outcome under the script's id, where the row picks it up. One replay
 * runs at a time and its abort signal lasts as long as the mounted component. A 409 answer asks
 * for readiness again, which can swap the rows for the setup.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { apiAddress, apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { namedFile } from '#page/lib/files/named-file.ts';
import { useTranscriptionReadiness } from '#page/lib/transcripts/readiness.ts';
import { DICTATION_SCRIPTS } from '#shared/utils/dictation-scripts.ts';
import type { DictationSample } from '#shared/wire/dictation.ts';
import * as demoRoutes from '#shared/wire/routes/demo-audio.ts';
import * as transcribeRoutes from '#shared/wire/routes/transcribe.ts';
import { DictationSetup } from './dictation-setup.tsx';

type Script = DictationSample & Pick<(typeof DICTATION_SCRIPTS)[number], 'labelKey'>;
/**
 * The errors are translation keys, so a row can hand them straight to `t`.
 */
type Result =
  | { text: string }
  | { error: 'asr_missing.message' | 'transcriptions.failed' | 'transcriptions.words_unknown' };

/** The sample recordings that the backend has. One that doesn't list them has the usual ones, or none. */
async function findRecordings(signal: AbortSignal): Promise<readonly Script[]> {
  try {
    const own = await apiJson(demoRoutes.dictations, { signal });
    // Merged by position: entry 0 of the backend's list overlays script 0, and so on. With a
    // shorter list `own[at]` is undefined, which spreads to nothing, so that script keeps its own
    // fields. Entries beyond the scripts are dropped.
    return DICTATION_SCRIPTS.map((script, at) => ({ ...script, ...own[at] }));
  } catch (error) {
    // A 404 alone leads to the fallback below. Other failures go on to the query as its error.
    if (!(error instanceof ApiError && error.status === 404)) throw error;
    // HEAD asks for the first recording without its sound. If this rejects, the query fails and
    // the section stays away, unless the model setup has to show.
    await apiFetch(demoRoutes.dictation, { path: { file: DICTATION_SCRIPTS[0].wav }, method: 'HEAD', signal });
    return DICTATION_SCRIPTS;
  }
}

/**
 * Asked once the backend is reachable, then kept: the infinite times stop it from going stale or
 * being collected. Until there is an answer the query is pending, which keeps the replay buttons
 * disabled.
 */
const useDemoRecordings = () =>
  useQuery({
    queryKey: queryKeys.dictationDemo,
    queryFn: ({ signal }) => findRecordings(signal),
    enabled: useBackendReachable(),
    retry: false,
    staleTime: Infinity,
    gcTime: Infinity,
  });

/**
 * The recording travels down and up again, as a form file named after the script's id. An answer
 * without text becomes an empty string, which the caller reports as no words.
 */
async function transcribeDemo({ id, wav }: Script, signal: AbortSignal): Promise<string> {
  const sound = await (await apiFetch(demoRoutes.dictation, { path: { file: wav }, signal })).blob();
  const audio = namedFile(sound, `${id}.wav`);
  const { text } = await apiJson(transcribeRoutes.write, { form: { audio }, signal });
  return text ?? '';
}

/** Sample dictations to hear and to have written down, before anybody dictates by themselves. */
export function DictationDemo() {
  const { t } = useTranslation();
  const recordings = useDemoRecordings();
  const { ready, settled, refetch } = useTranscriptionReadiness('fast');
  const { running, results, replay } = useReplay(refetch);
  // Waits for `settled`, so that the setup doesn't flash up while readiness is still being found
  // out.
  const missing = settled && !ready;
  // A missing model outranks missing recordings: the setup is useful even when no sample can be
  // played.
  if (!missing && recordings.isError) return null;
  const heading = { title: t('demo.dictation_title'), lede: t('demo.dictation_lede') };
  if (missing)
    return (
      <SettingsSection {...heading} contentVariant="plain">
        <DictationSetup onReady={refetch} />
      </SettingsSection>
    );
  // Until the query has data the built-in scripts fill the rows, with their buttons disabled.
  return (
    <SettingsSection {...heading}>
      {(recordings.data ?? DICTATION_SCRIPTS).map((script) => (
        <DemoRow
          key={script.id}
          script={script}
          result={results[script.id]}
          running={running === script.id}
          disabled={running !== undefined || recordings.isPending}
          onReplay={() => void replay(script)}
        />
      ))}
    </SettingsSection>
  );
}

function useReplay(refetchReadiness: () => void) {
  const [running, setRunning] = useState<string>();
  const [results, setResults] = useState<Partial<Record<string, Result>>>({});
  const life = useRef(new AbortController());
  useEffect(() => {
    // Made anew on each mount. React's strict mode runs the cleanup and then the effect again, and
    // the controller aborted by that cleanup would otherwise cancel every later replay.
    life.current = new AbortController();
    return () => life.current.abort();
  }, []);

  async function replay(script: Script) {
    if (running !== undefined) return;
    const { signal } = life.current;
    // Without an argument it clears the script's earlier result, as at the start of a replay.
    // Other scripts keep theirs, and nothing is stored after an unmount.
    const settle = (result?: Result) => {
      if (!signal.aborted) setResults((all) => ({ ...all, [script.id]: result }));
    };
    const endActivity = beginAppActivity('dictation');
    setRunning(script.id);
    settle();
    try {
      const text = await transcribeDemo(script, signal);
      // Text of nothing but spaces counts as no words; any other text is kept untrimmed.
      settle(text.trim() ? { text } : { error: 'transcriptions.words_unknown' });
    } catch (error) {
      const unready = error instanceof ApiError && error.status === 409;
      if (unready && !signal.aborted) refetchReadiness();
      settle({ error: unready ? 'asr_missing.message' : 'transcriptions.failed' });
    } finally {
      // Runs after an abort too, since the activity belongs to the application and would otherwise
      // outlive this component.
      endActivity();
      if (!signal.aborted) setRunning(undefined);
    }
  }
  return { running, results, replay };
}

interface DemoRowProps {
  script: Script;
  result: Result | undefined;
  running: boolean;
  disabled: boolean;
  onReplay: () => void;
}

function DemoRow({ script, result, running, disabled, onReplay }: DemoRowProps) {
  const { t } = useTranslation();
  const { id, labelKey, language, text, wav } = script;
  const label = t(labelKey);
  return (
    <div className="flex items-start gap-4 px-4 py-3">
      <div className="min-w-0 flex-1">
        <h3 className="text-xs text-muted-foreground">{label}</h3>
        <p lang={language} dir="auto" className="text-base text-page-start">
          {text}
        </p>
        {result && 'text' in result && <output className="block pt-1 text-success">{result.text}</output>}
        {result && 'error' in result && (
          <p role="alert" className="pt-1 text-destructive-foreground">
            {t(result.error)}
          </p>
        )}
      </div>
      <div className="flex items-center gap-2 pt-1">
        <AudioPreviewButton
          name={label}
          src={apiAddress(demoRoutes.dictation, { path: { file: wav } })}
          source={`dictation-demo:${id}`}
        />
        <Button
          variant="outline"
          size="sm"
          disabled={disabled}
          aria-busy={running}
          aria-label={t('demo.aria_replay', { label })}
          onClick={onReplay}
        >
          {t(running ? 'demo.dictation_transcribing' : 'demo.dictation_replay')}
        </Button>
      </div>
    </div>
  );
}
