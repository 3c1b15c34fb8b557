import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { cloneSettingsStore, setCloneSetting, useCloneSetting } from '#page/lib/clone-settings.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { DEMO_PROFILE_ID } from '#page/speech/generation/clone-readiness.ts';

const DEMO_PROMPTED_KEY = 'kestrane.demoClonePrompted';

const hint = createStore<boolean>(() => false);
const showHint = (shown: boolean) => hint.setState(shown, true);
const hideHint = () => showHint(false);

/** Whoever chooses the demo voice with nothing to say gets a first sentence, once, and a hint that it is a demo. */
export function useDemoPrompt(): { hinted: boolean; hideHint: () => void } {
  const demo = useCloneSetting('selectedProfileId') === DEMO_PROFILE_ID;
  useEffect(() => {
    if (!demo || cloneSettingsStore.getState().text || readStored(DEMO_PROMPTED_KEY) === '1') return;
    setCloneSetting('text', tr('demo.clone_prompt'));
    writeStored(DEMO_PROMPTED_KEY, '1');
    showHint(true);
    return hideHint;
  }, [demo]);
  return { hinted: useStore(hint), hideHint };
}
