/*
 * Lays out the cloning page from the phase that useVoiceChoice reports: 'choosing' and 'saving'
 * settle the speaker, 'composing' brings the dock with the composer. ClonePage reads the voice
 * choice and the transcript once and hands them down, so the speaker area and the side pane work
 * from the same state. Which pane stands beside the page comes from the shared workspace layout,
 * which the takes button, a change of voice and a selected take all write to.
 */
import { AudioWaveform, History } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { EngineSetupNotice } from '#page/components/models/engine-notice.tsx';
import { focusRecordZone } from '#page/components/voices/record-zone.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { SynthesisDock } from '#page/components/workspace/synthesis-dock.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { useEngineSetup } from '#page/components/models/use-engine-setup.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useReference } from '#page/lib/voices/reference-clip.ts';
import { engineTrimsReference } from '#page/lib/voices/reference-usage.ts';
import { ActionBar } from './composer/action-bar.tsx';
import { useBuiltInSpeaker } from '#page/speech/composer/use-built-in-speaker.ts';
import { useComposerKeys } from '#page/speech/composer/use-composer-keys.ts';
import { useCloneDemo } from '#page/speech/generation/clone-readiness.ts';
import { useIsGenerating, useIsTaking, useTakeControls } from '#page/speech/generation/generation-provider.tsx';
import { useLibraryPane } from '#page/speech/library/use-library-pane.tsx';
import { ListState } from '#page/speech/library/list-state.tsx';
import { OutputPanel } from '#page/speech/output/output-panel.tsx';
import { focusLibrary } from '#page/speech/library/focus-library.ts';
import { ReferencePanel } from '#page/speech/reference/reference-panel.tsx';
import { SaveProfileForm } from '#page/speech/reference/save-profile-form.tsx';
import { useReferenceTranscript, type ReferenceTranscript } from '#page/speech/reference/use-reference-transcript.ts';
import { SoleSpeaker } from '#page/speech/voices/speaker-button.tsx';
import { ScriptPanel } from './script/script-panel.tsx';
import { openTake, useSelectedTake } from '#page/speech/takes/take-memory.ts';
import { useDemoPrompt } from './use-demo-prompt.ts';
import { SpeakerRow } from './voice/speaker-row.tsx';
import { UnfinishedRecording } from './voice/unfinished-recording.tsx';
import { useVoiceChoice, type VoiceChoice } from './voice/use-voice-choice.ts';
import { VoiceSetup } from './voice/voice-setup.tsx';
import { WaitingClips } from './voice/waiting-clips.tsx';

/** Voice cloning: first who speaks, then the words, then the sound. */
export function ClonePage() {
  const { t } = useTranslation();
  // The one call of this hook on the page; Body and Speaker get its result as a prop. A second
  // call further down might not follow the same choice.
  const choice = useVoiceChoice();
  const { clip, phase } = choice;
  const { durationSeconds } = useReference();
  const { activeTts } = useEngines();
  const setup = useEngineSetup('clone');
  const demo = useCloneDemo();
  const isGenerating = useIsGenerating();
  const isTaking = useIsTaking();
  const { generate } = useTakeControls();
  // A saved voice passes null here, so no transcript is asked for its sample; a loose clip passes
  // the clip itself. The second argument tells whether the active engine trims a reference of this
  // length. The result goes to both Body and SidePane, which keeps their panels in step.
  const transcription = useReferenceTranscript(
    choice.voice ? null : clip,
    engineTrimsReference(activeTts, durationSeconds),
  );
  // The shortcut follows the same lines as the button: nothing starts while a take is under way,
  // nor in demo mode, where the composer offers the sample in place of generating.
  useComposerKeys(() => {
    if (!isTaking && !demo) generate();
  });

  // The setup notice and the composer share the work. While composing without the demo, the
  // composer shows the engine's setup itself, so the notice stays away; in the other phases, and
  // in the demo, the notice is drawn here. The dock also stays during generation when the phase is
  // no longer 'composing', so that a running take keeps its controls and output in view.
  return (
    <div className="flex page-part flex-1">
      <div className="flex min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1>{t('clone.title')}</h1>
          <TakesTool />
        </WorkspaceHeader>
        <PageColumn>
          {(phase !== 'composing' || demo) && !isGenerating && <EngineSetupNotice setup={setup} className="mt-6" />}
          <Body choice={choice} transcription={transcription} />
        </PageColumn>
        {(phase === 'composing' || isGenerating) && (
          <SynthesisDock output={<OutputPanel workspace="clone" />}>
            <ActionBar setup={setup} />
          </SynthesisDock>
        )}
      </div>
      <SidePane composing={phase === 'composing'} transcription={transcription} />
    </div>
  );
}

/** Leads to the list of takes beside the page. */
function TakesTool() {
  const { t } = useTranslation();
  // Three conditions have to hold before the button reports itself as expanded: an open library on
  // another tab, or one that is aside, still counts as closed for it.
  const { libraryOpen, libraryAside, libraryTab } = useWorkspace();
  return (
    <IconTool
      label={t('clone.history_title')}
      className="ms-auto"
      aria-expanded={libraryOpen && !libraryAside && libraryTab === 'takes'}
      onClick={() => {
        // The takes tab is opened first and gets the focus after that. The button doesn't toggle:
        // pressing it with the list already open just moves the focus there again.
        setWorkspace({ libraryOpen: true, libraryTab: 'takes' });
        focusLibrary();
      }}
    >
      <History />
    </IconTool>
  );
}

interface BodyProps {
  choice: VoiceChoice;
  /**
   * Made in ClonePage, not here, because the side pane shows the same transcript.
   */
  transcription: ReferenceTranscript;
}

function Body({ choice, transcription }: BodyProps) {
  const { t } = useTranslation();
  const { hinted, hideHint } = useDemoPrompt();
  const { phase, voice } = choice;
  const builtIn = useBuiltInSpeaker();
  // The selector gives a boolean, so a key press draws Body again just when the script turns from
  // blank to written or back. Spaces and line breaks alone count as blank.
  const written = useStore(cloneSettingsStore, ({ text }) => text.trim() !== '');
  // Words that are there stay in sight while a voice is chosen, also when the last of them is being deleted.
  const [kept, setKept] = useState(false);
  // Setting state while rendering makes React start this component over before it draws the
  // children, so the panel doesn't flicker. The check of kept is what ends the loop. Nothing sets
  // it back: with "Hi" in the script while choosing, kept turns true, and deleting both letters
  // leaves the panel in place until Body unmounts.
  if (written && !kept) setKept(true);
  return (
    <>
      <Speaker choice={choice} transcription={transcription} />
      {(kept || phase === 'composing') && (
        <ScriptPanel
          voiceName={builtIn ?? voice?.name}
          coachmark={hinted ? t('demo.clone_coachmark') : undefined}
          onUserEdit={hideHint}
        />
      )}
    </>
  );
}

/** Who speaks, or how to settle that. */
function Speaker({ choice, transcription }: BodyProps) {
  const { t } = useTranslation();
  // The returns below are tried in order, and their order matters: choosing, a refused clip, a
  // clip to be saved, nobody to show yet, and last the row of the current speaker.
  const { phase, voice, clip, hasVoice, change, finish, keepClip } = choice;
  const builtIn = useBuiltInSpeaker();
  const profiles = useProfiles();
  const { id: clipId } = useReference();
  const { navigate } = usePages();

  // Each way to another voice on this page goes through here. The open take and the side panel are
  // put away before the choice begins, so neither stays beside the voice selection.
  const startChange = () => {
    openTake(null);
    setWorkspace({ panel: null });
    change();
  };

  // The way back when there is no voice to return to: in the first choice, and after a refused
  // clip. With a voice in place, going back calls finish instead, just as choosing one does.
  const leave = () => runRendererTask('Leave voice selection', () => navigate('/'));
  // Without a voice there is nothing yet on this page to go back to.
  if (phase === 'choosing') return <VoiceSetup asked={hasVoice} onChosen={finish} onBack={hasVoice ? finish : leave} />;
  // Has to stand before the general 'saving' case, which would otherwise show the form for a clip
  // that was refused. An empty reason falls back to the general message about unsupported audio,
  // as || is used and not ??.
  if (phase === 'saving' && transcription.state === 'refused')
    return (
      <VoiceSetup onChosen={finish} onBack={leave} refusal={transcription.reason || t('clone.unsupported_audio')} />
    );
  // The clip's id is the form's key, so another clip mounts a fresh form and nothing typed for the
  // previous one is carried over. The reference panel hides its own save control, because the form
  // above it already does that job.
  if (phase === 'saving' && clip)
    return (
      <>
        <WaitingClips onOpen={startChange} />
        <div className="grid gap-8 py-6">
          <SaveProfileForm
            key={clipId}
            subject={clipId}
            file={clip}
            transcribing={transcription.state === 'busy'}
            onDone={keepClip}
          />
          <ReferencePanel
            hideSave
            transcription={transcription}
            onRecordAnother={() => {
              // The voice choice is opened first, then the focus is sent to the record zone; the
              // other way round, the focus would be asked for while this form still fills the
              // page.
              startChange();
              focusRecordZone();
            }}
          />
        </div>
      </>
    );
  // Neither a saved voice nor a clip nor a built-in speaker is known here, so there is no name to
  // show. The state of the profiles query fills the place of the one row.
  if (!voice && !clip && !builtIn) return <ListState query={profiles} rows={1} className="pt-6 pb-4" />;
  return (
    <>
      <UnfinishedRecording onResume={startChange} />
      <WaitingClips onOpen={startChange} />
      {builtIn ? (
        <div className="pt-5 pb-3">
          <SoleSpeaker name={builtIn} />
        </div>
      ) : (
        <SpeakerRow voice={voice} onChange={startChange} />
      )}
    </>
  );
}

/** The voice sample in use has the room beside the page that nothing from the library takes. */
function SidePane({ composing, transcription }: { composing: boolean; transcription: ReferenceTranscript }) {
  const { t } = useTranslation();
  const { panel } = useWorkspace();
  const fromLibrary = useLibraryPane('clone');
  const take = useSelectedTake();
  // Runs when the selection changes, not on each render. Selecting a take clears the panel, so the
  // voice sample doesn't come back once the library's pane is gone; the sample can still be opened
  // later with the same take selected.
  useEffect(() => {
    if (take) setWorkspace({ panel: null });
  }, [take]);
  // What the library provides goes first, in whatever phase. The voice sample needs all three: no
  // library pane, the panel set to 'voice', and the composing phase. Otherwise the empty library
  // result is returned and nothing is drawn.
  if (fromLibrary || panel !== 'voice' || !composing) return fromLibrary;
  return (
    <WorkspacePane
      collapsible
      title={t('cloneFlow.voice_sample')}
      icon={<AudioWaveform />}
      onClose={() => setWorkspace({ panel: null })}
    >
      <ReferencePanel transcription={transcription} />
    </WorkspacePane>
  );
}
