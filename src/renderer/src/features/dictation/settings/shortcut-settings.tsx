/*
 * Lays out the dictation settings: the key's mode, the prompt text and, where the bridge offers
 * capture, the shortcut row. Mode and shortcut share one action, so neither can be changed while
 * the other is being saved; the prompt saves through an action of its own. Without capture there
 * is no shortcut row to tell a failure, so a callout here does it.
 */
import { useState } from 'react';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { changeDictation } from '#page/lib/dictation/dictation-selection.ts';
import { useDictationPreferences } from '#page/lib/dictation/native-shortcut.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { DictationPrefs } from '#shared/wire/dictation.ts';
import { ShortcutRow } from './shortcut-row.tsx';

const MODES = ['toggle', 'hold'] as const;
/**
 * Enforced by the text box as its maxLength, before the text is trimmed for saving.
 */
const MOST_CHARS = 1000;

/** How the dictation key works, and the words that dictation should know. */
export function ShortcutSettings() {
  const { t } = useTranslation();
  const { data: prefs } = useDictationPreferences(useBackendReachable());
  const action = useOneAction();
  const capture = getBridge()?.capture;

  const choose = (mode: DictationPrefs['mode']) =>
    void action.run(async () => {
      // The preferences are changed first and the native side is told after; if the first call
      // throws, the second is not made. `prefs!` holds because the toggles are disabled until the
      // preferences are there.
      await changeDictation({ mode });
      await capture?.syncPreferences({ enabled: prefs!.enabled, mode });
    });
  return (
    <SettingsSection title={t('engineSidebar.dictation')}>
      <SettingsRow id="dictation-mode" title={t('voicePanel.mode_label')} description={t('voicePanel.mode_sub')}>
        {MODES.map((mode) => (
          <Toggle
            key={mode}
            pressed={prefs?.mode === mode}
            disabled={action.busy || !prefs}
            onPressedChange={() => choose(mode)}
          >
            {t(`voicePanel.mode_${mode}`)}
          </Toggle>
        ))}
      </SettingsRow>
      <PromptRow stored={prefs && (prefs.prompt ?? '')} busy={action.busy} />
      {capture ? (
        <ShortcutRow action={action} off={prefs?.enabled === false} />
      ) : (
        action.failure && (
          <Callout asRow tone="error" title={t('common.error')}>
            {action.failure.reason}
          </Callout>
        )
      )}
    </SettingsSection>
  );
}

/** `stored`: undefined until it is known. */
function PromptRow({ stored, busy }: { stored: string | undefined; busy: boolean }) {
  const { t } = useTranslation();
  // Undefined means nothing has been edited, and the box follows `stored`. An emptied box is a
  // draft of '', which `??` keeps. Typing the stored text again drops the draft.
  const [draft, setDraft] = useState<string>();
  const action = useOneAction();
  // Waits for the parent's action as well as its own. An unknown text also blocks editing, whereas
  // a stored '' is known and can be edited.
  const held = busy || action.busy || stored === undefined;
  const shown = draft ?? stored ?? '';
  const save = () =>
    void action.run(async () => {
      // Only the trimmed text counts: with "Anna" stored, a draft of "Anna " leaves the button
      // disabled. The draft is dropped after the change has succeeded, so a failure keeps what was
      // typed.
      await changeDictation({ prompt: shown.trim() });
      setDraft(undefined);
    });
  return (
    <SettingsRow
      id="dictation-prompt"
      variant="stacked"
      title={t('voicePanel.prompt_label')}
      description={t('voicePanel.prompt_sub')}
    >
      <Textarea
        aria-labelledby="dictation-prompt"
        className="min-w-0 flex-1"
        maxLength={MOST_CHARS}
        disabled={held}
        value={shown}
        onChange={({ target }) => setDraft(target.value === stored ? undefined : target.value)}
      />
      <FailureNote failure={action.failure} />
      <Button variant="outline" disabled={held || shown.trim() === stored} onClick={save}>
        {t('common.save')}
      </Button>
    </SettingsRow>
  );
}
