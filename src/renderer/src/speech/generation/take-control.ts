/*
 * Connects the page's state to a take run and draws nothing itself. Readiness is worked out from
 * the active engine and the inputs, the actions are built on that readiness, and both are written
 * to the `controls` store for others to read. A start checks the language, then the blocker, the
 * text and the voice, before the run gets the situation.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { tr } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore, useCloneSetting } from '#page/lib/clone-settings.ts';
import { isPresetOnly, useEngines } from '#page/lib/engines/engines.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { cachedTtsLanguagesSupported } from '#page/lib/languages/language-support.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import { settleLength } from '#page/lib/takes/take-length.ts';
import { useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { referenceStore, useReference } from '#page/lib/voices/reference-clip.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import { useCloneInputsReadiness } from './clone-readiness.ts';
import type { DesignTakeRequest } from './compose-take.ts';
import type { TakeActions, TakeMaker, TakeReadiness } from './generation-provider.tsx';
import { createTakeRun } from './take-run.ts';

/** A designed voice with a sample speaks by that sample, and so needs an engine that clones. */
const clonesSavedSample = (voice: VoiceProfile | undefined): boolean =>
  Boolean(voice && ((voice.is_locked && voice.locked_audio_path) || voice.ref_audio_path));

function useTakeReadiness(engine: EngineBackend | undefined): TakeReadiness {
  const inputs = useCloneInputsReadiness();
  const tts = useTtsReadiness();
  const clone = useTtsReadiness('clone');
  // Compared with false, so an engine that isn't known yet doesn't count as unable to clone.
  const cannotClone = engine?.supports_cloning === false;
  const designBlocker = engine?.supports_voice_design === false ? 'design' : tts;
  return useMemo(
    () => ({
      cloneBlocker: clone ?? inputs,
      designBlocker,
      // A voice with a sample is held up by general readiness first and by missing cloning second;
      // whether the engine can design voices doesn't matter to it.
      designBlockerFor: (voice) =>
        clonesSavedSample(voice) ? (tts ?? (cannotClone ? 'cloning' : null)) : designBlocker,
      instructVocabulary: engine?.instruct_vocabulary ?? 'tags',
    }),
    [clone, inputs, designBlocker, tts, cannotClone, engine?.instruct_vocabulary],
  );
}

/** Changes with the voice that speaks, and with its clip. */
function useCloneVoice(): unknown {
  const selected = useCloneSetting('selectedProfileId');
  const { file } = useReference();
  const { data: profiles } = useProfiles();
  const clip = profiles?.find(({ id }) => id === selected)?.audio_url;
  // A chosen file goes before the saved voice's clip, and the clip before the bare id, so a new
  // clip address under the same id counts as a change.
  return file ?? (clip || selected);
}

function useTakeActions(
  take: TakeMaker['take'],
  { cloneBlocker, designBlockerFor }: TakeReadiness,
  engine: EngineBackend | undefined,
): TakeActions {
  const client = useQueryClient();
  // Created once and kept across renders, so a take in progress survives changes of engine or
  // settings.
  const [run] = useState(() => createTakeRun(take));
  // `cancel` is returned as the cleanup: when the component goes away, the take in progress is
  // aborted.
  useEffect(() => run.cancel, [run]);
  useResolvedLicenceError(
    useStore(take, ({ cause }) => cause),
    run.clearError,
  );
  const cloned = useCloneVoice();
  const designed = useDesignDraft(({ profileId }) => profileId);
  // What was wrong with one voice says nothing of the next.
  useEffect(() => run.clearError(), [run, cloned, designed]);

  // Settings, reference and profiles are read at the moment of the start, so typing doesn't
  // rebuild the actions; a changed blocker or engine does.
  return useMemo(() => {
    function start(request?: DesignTakeRequest): void {
      const settings = cloneSettingsStore.getState();
      const reference = referenceStore.getState();
      const profiles = client.getQueryData<VoiceProfile[]>(queryKeys.profiles);
      const language = request?.language ?? settings.language;
      if (!cachedTtsLanguagesSupported(client, request ? 'tts' : 'clone', [language])) {
        run.refuse(tr('languagePicker.chooseSupported'));
        return;
      }
      // A request whose profile isn't in the cached list is judged like a voice without a sample.
      const blocker = request ? designBlockerFor(profiles?.find(({ id }) => id === request.profileId)) : cloneBlocker;
      // An empty file is no voice, and an engine with only preset voices needs none to be chosen.
      const hasVoice = settings.selectedProfileId || (reference.file?.size ?? 0) > 0 || isPresetOnly(engine);
      const { text } = request ?? settings;
      // A request needs no selected voice, but blank text stops it too. What isn't ready ends here
      // without a message; a missing reference opens the voice panel.
      const ready = !blocker && text.trim() && (request || hasVoice);
      if (ready) {
        settleLength(text);
        void run.start({ request, settings, reference, engine, profiles });
      } else if (cloneBlocker === 'reference') setWorkspace({ panel: 'voice' });
    }
    // `generate` passes nothing on, so an event handed to it by a button can't be taken for a
    // request.
    return { generate: () => start(), generateDesign: start, cancel: run.cancel, clearError: run.clearError };
  }, [client, run, cloneBlocker, designBlockerFor, engine]);
}

/** Makes the takes of the provider that it stands in. */
export function TakeControl({ take, controls }: TakeMaker) {
  const { activeTts } = useEngines();
  const readiness = useTakeReadiness(activeTts);
  const actions = useTakeActions(take, readiness, activeTts);
  // Before the browser draws: a page never shows what was ready a moment ago.
  useLayoutEffect(() => controls.setState({ ...readiness, ...actions }), [controls, readiness, actions]);
  return null;
}
