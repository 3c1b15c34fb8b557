/*
 * Builds the one object that the routes work with, wiring stores, engines, outside connections and
 * sharing together. The order of creation matters: preferences and secrets feed the environment,
 * which in turn feeds the hub source and sharing, and the shelf needs the folder of models chosen
 * in the preferences. Parts tell each other of changes through announce, which reaches whoever has
 * called listen. Some plain fields of the object are state that other modules overwrite while the
 * service runs.
 */
import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { removeDrafts } from '#node/files/replace-whole.ts';
import { growing, soundEntries, word } from '#shared/utils/stored.ts';
import type { BackendChange } from '#shared/wire/changes.ts';
import type { RefineStatus } from '#shared/wire/dictation.ts';
import { BatchFilms } from './batch/films.ts';
import { Calls } from './calls/calls.ts';
import { type Conditions, usualConditions } from './control/conditions.ts';
import { Dubs } from './dubbing/dubs.ts';
import { type Engine, runningEngine } from './engines/catalogue.ts';
import { HubAccount } from './hub/account.ts';
import { HubSource } from './hub/source.ts';
import { isFolder } from './machine/disk.ts';
import { chooseTools } from './media/tools.ts';
import { addModels, type Model } from './models/catalogue.ts';
import { Downloads } from './models/downloads.ts';
import { FileLists } from './models/file-lists.ts';
import { Engines } from './native/engines.ts';
import type { Weights } from './native/program.ts';
import { findSystemListener } from './native/system-listener.ts';
import { Shelf } from './models/shelf.ts';
import { Terms } from './models/terms.ts';
import { Library } from './narration/library.ts';
import { Environment } from './outside/environment.ts';
import { LanguageModels } from './outside/language-models.ts';
import { Secrets } from './outside/secrets.ts';
import { TranscriptionServer } from './outside/transcription-server.ts';
import { Dictionary } from './pronunciation/dictionary.ts';
import type { Settings } from './settings.ts';
import { lanAddresses } from './sharing/lan-addresses.ts';
import { Sharing } from './sharing/sharing.ts';
import { Tailnet } from './sharing/tailnet.ts';
import { Workshop } from './workshop.ts';
import { Activity } from './state/activity.ts';
import { Imports } from './state/imports.ts';
import { Jobs } from './state/jobs.ts';
import { Journal } from './state/journal.ts';
import { LastRun } from './state/last-run.ts';
import { Preferences } from './state/preferences.ts';
import { Projects } from './state/projects.ts';
import { Scratch } from './state/scratch.ts';
import { Sessions } from './state/sessions.ts';
import { historyCap } from './state/history-cap.ts';
import { Takes } from './state/takes.ts';
import { HalfHeard } from './studio/half-heard.ts';
import { Voices } from './studio/voices.ts';
import { SettingsCloud } from './sync/cloud.ts';
import { SettingsSync } from './sync/settings-sync.ts';
import { Telephony } from './telephony/telephony.ts';
import { phrase } from './texts.ts';

/**
 * The shape of one entry in saved-files.json, used below to read the entries of that list.
 */
const savedFile = growing({
  id: v.string(),
  filename: v.string(),
  destination_path: v.string(),
  mode: word<'audio' | 'video' | 'file'>(),
  created_at: v.number(),
});

/** The built files of what runs beside the service. */
export interface Programs {
  /**
   * Handed to the Workshop, which does jobs such as making effects and encoding MP3.
   */
  worker: string;
  /**
   * Handed to Engines.
   */
  engine: string;
}

/** Everything the routes share. */
export function createService(settings: Settings, programs: Programs) {
  // What the control text sets replaces the usual condition of the same name; all others stay as
  // usual.
  const conditions: Conditions = { ...usualConditions(), ...readConditions(settings.control) };
  const listeners = new Set<(kind: BackendChange) => void>();
  // Calls the listeners at once, in the order they were added, and returns when the last is done.
  const announce = (kind: BackendChange) => {
    for (const listener of listeners) listener(kind);
  };
  // Made first, since secrets, environment, telephony, engines and others are given it to write
  // to.
  const journal = new Journal(settings.dataDir);
  // Comes before the stores below are made, so it cannot meet a draft that one of them is writing.
  removeDrafts(settings.dataDir);
  const activity = new Activity();
  const preferences = new Preferences(settings.dataDir);
  // Needs the preferences, and so has to follow them.
  chooseTools(preferences.choices.media_tools);
  const secrets = new Secrets(settings.dataDir, journal, {
    lender: settings.keyLender,
    // The environment is declared further down, so this must not be called while Secrets is still
    // being constructed: reading the constant then would throw. The move is started but not waited
    // for.
    opened: () => {
      announce('secrets');
      void environment.moveFromSecrets();
    },
  });
  const environment = new Environment(secrets, preferences, journal);
  // Has to come before the shelf is made, so that the added models are in the catalogue by then.
  addModels(conditions.models as Model[]);
  const source = new HubSource(preferences, environment);
  const account = new HubAccount(secrets, source.whoami);
  // A missing folder is not made here: its disk may only be unplugged, and its models come back with it.
  const chosen = preferences.choices.models_dir;
  // If the chosen folder is not there, the usual one serves for this run. The preference itself is
  // left alone, so the next start tries the chosen folder again. The folder is looked for only
  // once, here.
  const modelsDir = chosen && isFolder(chosen) ? chosen : settings.modelsDir;
  const shelf = new Shelf(settings.dataDir, modelsDir, conditions);
  const sharing = new Sharing({
    pageFolder: settings.pageFolder,
    environment,
    // A function, so the addresses are looked up at each call and follow a change of network. An
    // empty list in the conditions counts as an answer; only null or undefined leads to the real
    // ones.
    addresses: () => conditions.lanAddresses ?? lanAddresses(),
    changed: () => announce('sharing'),
  });
  // Whether guests may phone is one of the calls' settings.
  listeners.add((kind) => kind === 'calls' && sharing.reviewRights());
  // The spread comes first, so the entries named after it win over any of the same name in the
  // settings.
  const telephony = new Telephony({
    ...settings.telephony,
    dataDir: settings.dataDir,
    preferences,
    secrets,
    environment,
    journal,
  });
  const engines = new Engines(programs.engine, journal, settings.dataDir);
  // Given to the downloads, to be told when a model has changed. The engines forget it before the
  // announcement, so a listener that looks at once does not meet the old one.
  const changed = (id: string) => {
    engines.forget(id);
    announce('model_status');
  };
  const { listener } = conditions;
  /** What understands English without any model, if the system has it. */
  const systemListener = (): Weights | undefined => {
    // Three cases: undefined asks the system, null means that there is none, and anything else is
    // used as the engine. The difference between undefined and null matters here.
    if (listener === undefined) return findSystemListener();
    return listener === null ? undefined : { id: 'test', engine: listener, files: { data: settings.dataDir } };
  };
  // The casts on the fields that start as undefined are needed because the Service type is derived
  // from this object. Without them the type would allow nothing but undefined, and no route could
  // store a value there.
  return {
    settings,
    /** Whether a test may give orders. */
    controlled: settings.control !== undefined,
    conditions,
    journal,
    preferences,
    terms: new Terms(preferences, conditions),
    secrets,
    environment,
    source,
    account,
    shelf,
    downloads: new Downloads({
      shelf,
      source,
      lists: new FileLists(settings.dataDir, source, account),
      activity,
      journal,
      changed,
    }),
    engines,
    systemListener,
    languageModels: new LanguageModels(preferences, environment, secrets, settings.agents),
    transcriptionServer: new TranscriptionServer(preferences, environment, secrets),
    sync: new SettingsSync({
      dataDir: settings.dataDir,
      cloud: new SettingsCloud(settings.accountBridge, environment.proxyFor),
    }),
    sharing,
    tailnet: new Tailnet(sharing),
    telephony,
    lastRun: new LastRun(settings.dataDir, journal),
    scratch: new Scratch(settings.dataDir),
    sessions: new Sessions(),
    saves: new JsonFile(join(settings.dataDir, 'outputs', 'saved-files.json'), [], soundEntries(savedFile), {
      holds: phrase('the list of saved files'),
    }),
    takes: new Takes(settings.dataDir, () => historyCap(preferences)),
    voices: new Voices(settings.dataDir),
    halfHeard: new HalfHeard(settings.dataDir),
    dictionary: new Dictionary(settings.dataDir),
    calls: new Calls(settings.dataDir, telephony),
    library: new Library(settings.dataDir),
    imports: new Imports(settings.dataDir),
    dubs: new Dubs(settings.dataDir),
    batch: new BatchFilms(settings.dataDir),
    projects: new Projects(settings.dataDir),
    workshop: new Workshop(programs.worker),
    activity,
    jobs: new Jobs(activity, journal),
    loading: undefined as { stage: string; progress: number } | undefined,
    /** Why the last load failed. */
    loadFailure: undefined as string | undefined,
    /** Set once the first take has warmed the synthesizer up. */
    loaded: false,
    /** How the last attempt went to have a language model clean up what was dictated. */
    lastRefinement: undefined as (RefineStatus & { at: number }) | undefined,
    /** Set once it was told to end: what fails from now on is gone on with by the next run. */
    ending: false,
    /** The server knows its connections and puts the real thing here. */
    cutConnections: () => {},
    announce,
    // Gives back a function that ends the listening; whoever listens has to keep it. As the
    // listeners are a Set, adding the same function twice counts once, and a single removal takes
    // it out.
    listen(listener: (kind: BackendChange) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    // Worked out at each reading from the shelf and the chosen engine, so a new choice holds
    // without a restart. Read it from the service each time: a copy made by destructuring or
    // spreading keeps the old engine.
    get activeEngine(): Engine {
      return runningEngine(shelf, preferences.choices.tts_engine);
    },
  };
}

/**
 * Derived from what createService returns, so a field added there is known to the routes without
 * further work.
 */
export type Service = ReturnType<typeof createService>;

/**
 * Only text that begins with a brace is read as conditions. Any other text, such as "1", changes
 * no condition but still sets controlled to true. Broken JSON throws, and createService with it.
 * Being a constant below its user, this is ready only once the module has loaded, so createService
 * must not be called before that.
 */
const readConditions = (control: string | undefined) =>
  control?.trim().startsWith('{') ? (JSON.parse(control) as Partial<Conditions>) : {};
