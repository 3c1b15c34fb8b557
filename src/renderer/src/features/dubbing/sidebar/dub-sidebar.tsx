/*
 * Lays out the setup of a dub from source to export, with the saved projects as the sidebar's
 * library. What the dub is comes from the session, and which view shows and whether it is folded
 * from `dubView`, which changes are written back to. The translator and the file chooser are
 * handed in by the owner. Helpers further down work out what the panels can't read directly:
 * whether speakers can be told apart, whether removal needs a question, and which quality the
 * engine goes back to.
 */
import { Film } from 'lucide-react';
import { useState, type RefObject } from 'react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub, useDubCancelling } from '#page/lib/dubbing/dub-session.ts';
import { useDubEditHistory } from '#page/lib/dubbing/edit-history.ts';
import { dubSourceRemovable } from '#page/lib/dubbing/steps/stop.ts';
import { useDubHasLines } from '#page/lib/dubbing/use-dub-fields.ts';
import { useDiarisationStatus } from '#page/lib/engines/diarisation.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { CastingBoard } from '../casting/casting-board.tsx';
import { DubExportPanel } from '../export/export-panel.tsx';
import { removeFilm, startLink, startSubtitles, startUpload } from '../page/intake.ts';
import { dubView, useDubView } from '../view/dub-view.ts';
import type { Translator } from '../page/work/translator.ts';
import { DubProjects } from '../projects/dub-projects.tsx';
import { DubSourcePanel } from '../source/source-panel.tsx';
import { DubTranslationPanel } from '../translation/translation-panel.tsx';
import { FilmPreview } from './film-preview.tsx';
import { ProductionSection } from './production-section.tsx';
import { TimingSection } from './timing-section.tsx';

interface DubSidebarProps {
  translator: Translator;
  fileChooser: RefObject<HTMLInputElement | null>;
}

/** Everything that sets up a dub, beside the lines. */
export function DubSidebar({ translator, fileChooser }: DubSidebarProps) {
  const { t } = useTranslation();
  // Stands for the open source: the job, or the kind of input before there is one. As a key it
  // mounts the film preview and the export panel afresh when it changes, so no state of theirs
  // passes from one dub to the next.
  const source = useDub(({ jobId, inputType }) => jobId ?? inputType);
  // A job alone isn't enough: in the phases 'idle' and 'preparing' the film preview stays away.
  const prepared = useDub(({ jobId, phase }) => jobId !== null && phase !== 'idle' && phase !== 'preparing');
  const locked = useDubLocked();
  const view = useDubView(({ sidebar }) => sidebar);
  const folded = useDubView(({ sidebarFolded }) => sidebarFolded);
  // An agent's work can be done in two ways, by the chosen program or by the backend's own model.
  // With the second alone `agentAvailable` is true while `agentLabel` is undefined.
  const { agent, engine, packs, reach, skilled } = translator;
  return (
    <SecondarySidebar
      title={t('dubWorkspace.title')}
      icon={<Film aria-hidden />}
      size="spacious"
      className="grid content-start gap-4 px-4"
      library={(visible) => <DubProjects active={visible} />}
      libraryLabel={t('projects.title')}
      view={view}
      onViewChange={(sidebar) => dubView.setState({ sidebar })}
      collapsed={folded}
      onCollapsedChange={(sidebarFolded) => dubView.setState({ sidebarFolded })}
      tabsInHeader
    >
      <Source fileChooser={fileChooser} />
      {prepared && <FilmPreview key={`film of ${source}`} />}
      <DubTranslationPanel
        locked={locked}
        provider={engine}
        agentLabel={agent?.label}
        agentAvailable={agent !== undefined || skilled}
        engineQuality={useEngineQuality()}
        argos={packs}
        reach={reach}
      />
      <div className="border-b">
        <CastingBoard />
        <TimingSection />
        <ProductionSection />
        <DubExportPanel key={source} disabled={locked} />
      </div>
    </SecondarySidebar>
  );
}

/**
 * The whole role has to fit, in either spelling and any case: "Diarization" does,
 * "diarization-large" doesn't.
 */
const tellsSpeakers = ({ role }: CatalogueModel) => /^diari[sz]ation$/i.test(role);
/**
 * `installed` has to be true outright, whereas a model that doesn't state `supported` passes; only
 * an explicit false rules it out.
 */
const isUsable = ({ installed, supported, incomplete }: CatalogueModel) =>
  installed === true && supported !== false && !incomplete;

/** By an engine of the backend's own, or by a model; unknown until both are listed. */
function useDiarisationReady(): boolean | undefined {
  const { data: catalogue } = useModelCatalogue();
  const { data: engines, isPending } = useDiarisationStatus();
  const ready =
    engines?.options?.some(({ installed }) => installed) ||
    catalogue?.models.some((model) => tellsSpeakers(model) && isUsable(model));
  // A yes from either list counts at once. A no from the catalogue is held back as undefined while
  // the engines are still being asked, since one of them may yet be installed. If the engines are
  // known and the catalogue isn't, `ready` is undefined by itself.
  return ready || !isPending ? ready : undefined;
}

function Source({ fileChooser }: Pick<DubSidebarProps, 'fileChooser'>) {
  const cancelling = useDubCancelling();
  const removable = useDub((session) => dubSourceRemovable(session, cancelling));
  const interrupted = useDub(({ recovery }) => recovery !== null);
  const isSaved = useDub((session) => session.isSaved);
  const hasLines = useDubHasLines();
  const { undoDepth } = useDubEditHistory();
  const filename = useDub((session) => session.filename);
  // The view's file may not be the one that the session is about, so its size is passed on only
  // where the names agree.
  const file = useDubView((view) => view.file);
  const diarisationReady = useDiarisationReady();
  // Removal asks first after an interruption, or where unsaved work would be lost; an unknown
  // `isSaved` counts as unsaved. A saved dub with 40 lines goes without a question, while an
  // unsaved one with no lines and one edit to undo asks.
  return (
    <DubSourcePanel
      inputRef={fileChooser}
      localSize={file?.name === filename ? file.size : undefined}
      removable={removable}
      confirmRemove={interrupted || (!isSaved && (hasLines || undoDepth > 0))}
      diarisationReady={diarisationReady}
      onFile={(next) => void startUpload(next)}
      onUrl={(...link) => void startLink(...link)}
      onSubtitles={(next) => void startSubtitles(next)}
      onRemove={removeFilm}
    />
  );
}

/** The last quality that wasn't an agent's: what the engine goes back to. */
function useEngineQuality() {
  const quality = useDub((session) => session.quality);
  // A session that starts out with 'agent' has no earlier quality to go back to, so 'fast' stands
  // in.
  const [last, setLast] = useState(quality === 'agent' ? 'fast' : quality);
  if (quality === 'agent' || quality === last) return last;
  // Setting state while rendering makes React render again at once. The comparison with `last`
  // above ends that after one round; without it the component would render without end.
  setLast(quality);
  return quality;
}
