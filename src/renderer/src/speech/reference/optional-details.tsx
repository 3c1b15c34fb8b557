/*
 * Edits the transcript and the speaking style, and tells how the automatic transcription is
 * getting on. Both texts live in the shared clone settings, so other code can fill them; only
 * whether the section is open is kept here. It opens when a transcript arrives, when the
 * transcription enters a state worth seeing, or when the focus event is sent. Where no model is
 * available it offers ways to get one, and a finished install calls the same `retry` as the
 * button.
 */
import { useEffect, useRef, useState } from 'react';
import { AgentFixButton } from '#page/components/agent-fix-button.tsx';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { setCloneSetting, useCloneSetting } from '#page/lib/clone-settings.ts';
import { cn } from '#page/lib/cn.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { useTakeControls } from '../generation/generation-provider.tsx';
import { FOCUS_TRANSCRIPT_EVENT } from './add-transcript-button.tsx';
import { ReferenceAsrInstall } from './reference-asr-install.tsx';
import type { ReferenceTranscript } from './use-reference-transcript.ts';

/**
 * Stands in where no transcription is passed. Its empty `retry` has no button, as `idle` shows
 * none.
 */
const IDLE: ReferenceTranscript = { state: 'idle', reason: '', recommended: null, retry: () => undefined };
/**
 * Left out are `idle` and `ready`, whose status line is just the ordinary hint.
 */
const WORTH_SEEING = new Set<ReferenceTranscript['state']>(['busy', 'wordless', 'failed', 'refused', 'unavailable']);

const MODELS_PAGE = '/settings/models/asr';
const NO_MODEL =
  'Restore local reference-audio transcription. Install and activate the best compatible ASR model through Ondrelle, preserve the uploaded reference and manual transcript, then verify automatic transcription is ready to retry.';

/** What the clip says and how the voice should speak: optional, but a correct transcript makes a closer voice. */
export function OptionalDetails({ transcription = IDLE }: { transcription?: ReferenceTranscript | undefined }) {
  const { t } = useTranslation();
  const { state, reason, recommended, retry } = transcription;
  const refText = useCloneSetting('refText');
  const instruct = useCloneSetting('instruct');
  const { instructVocabulary } = useTakeControls();
  const { hasPage } = usePages();
  // This counts at mount only; later changes go through the comparison with `known`.
  const [open, setOpen] = useState(refText !== '' || instruct !== '' || WORTH_SEEING.has(state));
  const field = useRef<HTMLTextAreaElement>(null);

  // News opens it; it never closes by itself.
  const [known, setKnown] = useState({ state, filled: refText !== '' });
  // Set while rendering, not in an effect, so React draws again before the closed section is seen.
  // `known` must be brought up to date in the same branch, or the condition would hold on each
  // pass and loop. Going from no text to `H` flips `filled` and opens the section; going on to
  // `He` changes nothing here.
  if (known.state !== state || known.filled !== (refText !== '')) {
    setKnown({ state, filled: refText !== '' });
    // From `idle` to `busy` opens it; from `busy` to `ready` doesn't, unless the first text comes
    // too. A section closed by hand during `failed` stays closed until there is other news.
    if ((refText !== '' && !known.filled) || (state !== known.state && WORTH_SEEING.has(state))) setOpen(true);
  }

  // The listener uses only a state setter and a ref, which stay the same between renders, so it is
  // added once per mount.
  useEffect(() => {
    const focus = () => {
      setOpen(true);
      // The field may not be in the page while the section is closed, so the focus waits a frame
      // for the opening to be drawn.
      requestAnimationFrame(() => field.current?.focus());
    };
    window.addEventListener(FOCUS_TRANSCRIPT_EVENT, focus);
    return () => window.removeEventListener(FOCUS_TRANSCRIPT_EVENT, focus);
  }, []);

  // Each state needs its entry, so a new one must be added here as well. An empty `reason` gives
  // way to the general message. For `wordless` the text is trimmed first: spaces alone don't count
  // as typed words.
  const status = {
    busy: t('referenceAsr.busy'),
    failed: reason || t('transcriptions.failed'),
    refused: reason || t('transcriptions.failed'),
    idle: t('clone.transcript_hint'),
    ready: t('clone.transcript_hint'),
    // Whoever has typed them needn't be asked.
    wordless: t(refText.trim() ? 'clone.transcript_hint' : 'referenceAsr.no_words'),
    unavailable: t('clone.transcript_hint'),
  }[state];
  // `refused` is coloured like `failed` but gets no retry button; `unavailable` gets one, though
  // its status line is the plain hint.
  return (
    <Disclosure
      label={t('clone.optional_details')}
      open={open}
      onOpenChange={setOpen}
      className="@container/details -mx-1 px-1"
    >
      <div className="grid gap-4 pt-2 pb-1 @min-[420px]/details:grid-cols-2">
        <Field>
          <FieldLabel>{t('clone.transcript')}</FieldLabel>
          <FieldTextarea
            ref={field}
            rows={2}
            value={refText}
            placeholder={t('clone.optional')}
            className="resize-y"
            onValueChange={(text) => setCloneSetting('refText', text)}
          />
          <FieldHint
            role="status"
            className={cn(
              (state === 'failed' || state === 'refused') && 'text-destructive-foreground',
              state === 'busy' && 'animate-pulse',
            )}
          >
            {status}
          </FieldHint>
          {state === 'unavailable' && (
            <div className="grid gap-2">
              <p className="text-xs">{t('asr_missing.message')}</p>
              {recommended && <ReferenceAsrInstall model={recommended} onInstalled={retry} />}
              <div className="flex flex-wrap items-center gap-2">
                <AgentFixButton request={NO_MODEL} />
                {hasPage(MODELS_PAGE) && (
                  <Button variant="ghost" size="sm" render={<PageLink to={MODELS_PAGE} />}>
                    {joinFacts([t('engineSidebar.asr'), t('modelSettings.models')])}
                  </Button>
                )}
              </div>
            </div>
          )}
          {(state === 'failed' || state === 'unavailable') && (
            <Button variant="ghost" size="xs" className="flush-start justify-self-start" onClick={retry}>
              {t('referenceAsr.retry')}
            </Button>
          )}
        </Field>
        <Field>
          <FieldLabel>{t('clone.style')}</FieldLabel>
          <Input
            dir="auto"
            value={instruct}
            placeholder={t(instructVocabulary === 'freeform' ? 'clone.style_placeholder' : 'clone.tags_placeholder')}
            onValueChange={(text) => setCloneSetting('instruct', text)}
          />
        </Field>
      </div>
    </Disclosure>
  );
}
