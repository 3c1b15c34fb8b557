/*
 * Brings the draft, the description reader, the choice of voice and the generation together on one
 * page. The panel and the script write into the shared draft store, and generate reads it back
 * when a take is due. The reader and the choosing state are created here because several parts
 * need them: the reader's pending state also holds back the composer, and the voice line opens the
 * list in the panel. The button and the keyboard shortcut share one callback, so both wait for the
 * description in the same way.
 */
import { History, Text, WandSparkles } from 'lucide-react';
import { useRef, type ReactNode } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { SynthesisDock } from '#page/components/workspace/synthesis-dock.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { designInstruct, designRecipe, designRequestSeed, linkedDesignProfile } from '#page/lib/voices/design-draft.ts';
import {
  changeDesignDraft,
  designDraftStore,
  readDesignDraft,
  useDesignDraft,
} from '#page/lib/voices/design-draft-store.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { CharacterCount } from '#page/speech/composer/character-count.tsx';
import { ScriptText } from '#page/speech/composer/script-text.tsx';
import { useComposerKeys } from '#page/speech/composer/use-composer-keys.ts';
import { useIsGenerating, useIsTaking, useTakeControls } from '#page/speech/generation/generation-provider.tsx';
import { useLibraryPane } from '#page/speech/library/use-library-pane.tsx';
import { OutputPanel } from '#page/speech/output/output-panel.tsx';
import { openTake } from '#page/speech/takes/take-memory.ts';
import { SpeakerButton } from '#page/speech/voices/speaker-button.tsx';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { DesignComposer } from './composer.tsx';
import { useDescription } from './description/use-description.ts';
import { DesignPanel } from './panel/design-panel.tsx';
import { useVoiceChoosing } from './panel/use-voice-choosing.ts';
import { DemoVoices } from './starting-points/demo-voices.tsx';
import { UnsavedDesign } from './unsaved-design.tsx';
import { useFollowLatestTake } from './use-follow-latest-take.ts';
import { useTakeOnceDescribed } from './use-take-once-described.ts';

/** Voice design: a voice that nobody has heard before, its words, and the sound. */
export function DesignPage() {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  // The saved design that the draft still belongs to, or null. It has a say in the blocker, the
  // instruction, the seed and the profile id of the next take.
  const linked = useDesignDraft((draft) => linkedDesignProfile(draft, profiles));
  const { designBlockerFor, generateDesign, instructVocabulary } = useTakeControls();
  const isTaking = useIsTaking();
  const reader = useDescription();
  const choosing = useVoiceChoosing();
  const pane = useLibraryPane('design');
  useFollowLatestTake();
  const blocker = designBlockerFor(linked ?? undefined);
  // With a freeform vocabulary, a take needn't wait for details to be read out of the description,
  // so a pending reading doesn't count.
  const describing = reader.pending && instructVocabulary !== 'freeform';

  function generate() {
    // The draft is read at the moment of the call and not taken from the render. A take that had
    // to wait for the description thus gets the details that the answer has just set.
    const draft = readDesignDraft();
    // The keyboard shortcut doesn't pass through the button and its ready state, so the conditions
    // are checked again here. Trimming is only for the test: the text is sent as it was typed,
    // with its outer spaces.
    if (isTaking || blocker || !draft.text.trim()) return;
    generateDesign({
      text: draft.text,
      instruct: designInstruct(draft, instructVocabulary, linked),
      recipe: designRecipe(draft),
      seed: designRequestSeed(draft, linked),
      profileId: linked?.id ?? null,
    });
  }
  // Both ways to start a take must use this wrapper. Calling generate directly would skip the wait
  // and could send details that belong to older words.
  const makeTake = useTakeOnceDescribed(describing, generate);
  useComposerKeys(makeTake);

  return (
    <div className="relative flex page-part flex-1 @max-[40rem]/workspace:flex-col">
      <DesignPanel reader={reader} choosing={choosing} />
      <div className="flex page-part min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1>{t('designWorkspace.title')}</h1>
        </WorkspaceHeader>
        <PageColumn>
          <VoiceLine linked={linked} takesShown={pane !== null} onChange={choosing.choose} />
          <UnsavedDesign />
          <DemoVoices />
          <Script />
        </PageColumn>
        <SynthesisDock output={<OutputPanel workspace="design" />}>
          <DesignComposer blocker={blocker} describing={describing} onGenerate={makeTake} />
        </SynthesisDock>
      </div>
      {pane && <SidePane>{pane}</SidePane>}
    </div>
  );
}

interface VoiceLineProps {
  linked: VoiceProfile | null;
  /**
   * True while the side pane is there, whatever it holds; the button that opens the takes is then
   * left out.
   */
  takesShown: boolean;
  onChange: () => void;
}

/**
 * Names the current voice and leads to the others. Choosing needs at least one saved design, so
 * the speaker button stays disabled while the profiles are still loading, when the optional chain
 * gives undefined, as well as when none of them is a design.
 */
function VoiceLine({ linked, takesShown, onChange }: VoiceLineProps) {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  const { data: history } = useHistory();
  const isGenerating = useIsGenerating();
  // This takes the first design entry, so it is the latest one only as long as the history lists
  // the newest first. Takes of other modes are passed over: for clone, design, design it is the
  // second entry.
  const latest = history?.find(({ mode }) => mode === 'design');
  return (
    <div className="flex items-center justify-between gap-2 pt-5 pb-3">
      <SpeakerButton
        name={linked?.name ?? t('nav.design')}
        voice={linked}
        mark={<WandSparkles aria-hidden />}
        disabled={isGenerating || !profiles?.some(({ kind }) => kind === 'design')}
        onClick={onChange}
      />
      {latest && !takesShown && (
        <Button
          variant="ghost"
          size="sm"
          className="flush-end text-muted-foreground hover:text-foreground"
          title={t('designWorkspace.takes_show')}
          onClick={() => openTake(latest)}
        >
          <History aria-hidden />
          <span className="@max-[30rem]:sr-only">{t('clone.history_title')}</span>
        </Button>
      )}
    </div>
  );
}

/**
 * The script shares the draft with the voice but isn't part of it. Typing therefore replaces just
 * the text with a plain spread, without editVoice, through which the description and the seed are
 * changed.
 */
function Script() {
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2 pt-2">
      <SectionLabel>
        <Text aria-hidden className="turns" />
        {t('clone.text_label')}
      </SectionLabel>
      <ScriptText
        field={field}
        store={designDraftStore}
        className="min-h-28"
        placeholder={t('clone.prompt_placeholder')}
        onType={(text) => changeDesignDraft((draft) => ({ ...draft, text }))}
      />
      <CharacterCount store={designDraftStore} />
    </section>
  );
}

/** Where there is no room for three columns, it lies over the page, which a press beside it brings back. */
function SidePane({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  // The pane can hold a profile editor or a take, and this tells which of them a press beside it
  // has to close. While a profile is being edited, only the editor is closed and the open take is
  // left alone.
  const { editingProfileId } = useWorkspace();
  // In a wide workspace the wrapper has no box of its own, so the pane is laid out as a column of
  // the page's row. At 76rem and below, the pane is taken out of the row and lies at layer 20,
  // over the closing button at layer 10, which in turn covers the page. That button is left out of
  // the tab order.
  return (
    <>
      <div className="contents @max-[76rem]/workspace:*:absolute @max-[76rem]/workspace:*:inset-y-0 @max-[76rem]/workspace:*:end-0 @max-[76rem]/workspace:*:z-20 @max-[76rem]/workspace:*:bg-background @max-[76rem]/workspace:*:shadow-lg">
        {children}
      </div>
      <button
        type="button"
        tabIndex={-1}
        aria-label={t('common.close')}
        className="absolute inset-0 z-10 hidden cursor-default bg-background/60 @max-[76rem]/workspace:block"
        onClick={() => (editingProfileId ? setWorkspace({ editingProfileId: null }) : openTake(null))}
      />
    </>
  );
}
