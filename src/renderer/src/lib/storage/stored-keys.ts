/*
 * Holds one constant table of what the page keeps on the disk, and derives from its property names
 * the types by which storage may be addressed. The `as const` keeps each name as a literal and
 * `satisfies` checks each row's shape without widening it, so `keyof` yields exact unions. Those
 * unions type the key parameters of readers and writers such as `readStored`, `queueJsonWrite`,
 * `readDraft` and `writeDraft`: a new row makes its name usable there, and a deleted one turns
 * remaining uses into type errors. The check exists at compile time alone, so a name that arrives
 * as a plain string and is cast passes unchecked.
 */
import type { ResetScope } from '#shared/wire/maintenance.ts';

/**
 * `reset` is required, so a new row doesn't compile until somebody has decided what clears it. An
 * empty list is an answer too: 'ondrelle.nav-width' names no scope and so goes with none of them.
 * Several scopes may stand together, as 'history' and 'content' do for the transcripts. `work`
 * matters where such a record is mixed: the row 'ondrelle.clone.settings.v1' lists 'text' and
 * 'refText' there, so 'content' takes these and leaves the rest. Its entries are plain strings, so
 * a field renamed in the record must be renamed here by hand.
 */
export interface StoredRow {
  /**
   * Free text, which the compiler doesn't compare with anything, so a misspelt owner goes
   * unnoticed. It isn't unique: 'long-form' owns rows among the texts, the drafts and the
   * databases. Nor does it follow from the key: 'kestrane.longform' belongs to the root store,
   * while 'ondrelle.longform.v1' belongs to 'long-form'.
   */
  owner: string;
  /**
   * Some of these descriptions lean on the row above them. 'ondrelle.theme' holds "the same, as
   * older versions wrote it", which means the colour themes of 'ondrelle.theme.v2', and
   * 'new-voice-portrait' speaks of "it" after 'new-voice'. Sorting the rows, or putting a new one
   * between two such, changes what the text says though nothing fails to compile.
   */
  holds: string;
  /** With which of the scopes that a person can have cleared it goes; see `clear-stored.ts`. */
  reset: readonly ResetScope[];
  /** Of a record that holds both work and settings: the fields that go with the content, while the others stay. */
  work?: readonly string[];
}

/** Everything that the page keeps on the disk. What has no row here can't be read or written. */
export const storedKeys = {
  /** In local storage. A star stands for any text. */
  texts: {
    'ondrelle.theme.v2': { owner: 'theme', holds: 'the colour themes for light and dark', reset: ['ui_prefs'] },
    'ondrelle.theme': { owner: 'theme', holds: 'the same, as older versions wrote it', reset: ['ui_prefs'] },
    'ondrelle.appearance': { owner: 'theme', holds: 'scale, font and glass', reset: ['ui_prefs'] },
    'ondrelle.locale': { owner: 'i18n', holds: 'the language of the interface', reset: ['ui_prefs'] },
    'ondrelle.clone.settings.v1': {
      owner: 'cloning',
      holds: 'the script and its settings',
      reset: ['ui_prefs', 'content'],
      // The words of a clip belong to the chosen voice.
      work: ['text', 'selectedProfileId', 'refText', 'instruct', 'direction', 'emotionText'],
    },
    'ondrelle.take-settings.v1': { owner: 'takes', holds: 'how each take was made', reset: ['ui_prefs'] },
    'ondrelle.sound-form': { owner: 'takes', holds: 'whether they are saved as WAV or MP3', reset: ['ui_prefs'] },
    'ondrelle.render-speed.v1': { owner: 'takes', holds: 'how fast takes were made', reset: ['ui_prefs'] },
    'ondrelle.quality-offer.v1': {
      owner: 'takes',
      holds: 'engines whose offer of faster settings is muted',
      reset: ['ui_prefs'],
    },
    'ondrelle.review-mode.v1': { owner: 'dubbing', holds: 'whether it stops at its checkpoints', reset: ['ui_prefs'] },
    'kestrane.dubbingDemoDismissed': { owner: 'dubbing', holds: 'the demo was closed', reset: ['ui_prefs'] },
    'ondrelle.dubLivePreview': {
      owner: 'dubbing',
      holds: 'whether lines speak while they are written',
      reset: ['ui_prefs'],
    },
    'ondrelle.defaultTranslationAgent': {
      owner: 'dubbing',
      holds: 'the agent program that translates',
      reset: ['ui_prefs'],
    },
    'ondrelle.defaultRepairAgent': { owner: 'agents', holds: 'the agent program that repairs', reset: ['ui_prefs'] },
    'ondrelle.left-agent-run': {
      owner: 'agents',
      holds: 'the run whose conversation was put away',
      reset: ['ui_prefs'],
    },
    'ondrelle.settings.last-route': { owner: 'settings', holds: 'the page shown last', reset: ['ui_prefs'] },
    'ondrelle.workspace-layout': { owner: 'layout', holds: 'which side panes are open', reset: ['ui_prefs'] },
    'ondrelle.editor-width': { owner: 'layout', holds: 'a pane’s width', reset: ['ui_prefs'] },
    'ondrelle.inspector-width': { owner: 'layout', holds: 'a pane’s width', reset: ['ui_prefs'] },
    'ondrelle.details-width': { owner: 'layout', holds: 'a pane’s width', reset: ['ui_prefs'] },
    'ondrelle.agent-workspace-height': { owner: 'layout', holds: 'the agent dock’s height', reset: ['ui_prefs'] },
    'ondrelle.engine-detail-level': {
      owner: 'status',
      holds: 'how much the navigation tells of the engines',
      reset: ['ui_prefs'],
    },
    'ondrelle.dismissed-system-notifications': { owner: 'notices', holds: 'notes put away', reset: ['ui_prefs'] },
    'kestrane.demoClonePrompted': { owner: 'cloning', holds: 'the demo was offered', reset: ['ui_prefs'] },
    'ondrelle.longform.dismissed-recoveries': {
      owner: 'long-form',
      holds: 'interrupted books that nobody wants to go on with',
      reset: ['content'],
    },
    'ondrelle.longform.imported-sounds': {
      owner: 'long-form',
      holds: 'the sounds that came with imported books, until nothing needs them',
      reset: ['content'],
    },
    'ondrelle.dictation-settings.v1': { owner: 'dictation', holds: 'echo cancellation', reset: ['settings'] },
    kstr_transcriptions: {
      owner: 'transcripts',
      holds: 'what was dictated or transcribed',
      reset: ['history', 'content'],
    },
    'ondrelle.transcriptions.unreadable': {
      owner: 'transcripts',
      holds: 'transcripts that this version can’t read',
      reset: ['history', 'content'],
    },
    'ondrelle.transcription.mode': { owner: 'transcripts', holds: 'fast or accurate', reset: ['ui_prefs'] },
    'ondrelle.transcription.diarize': {
      owner: 'transcripts',
      holds: 'whether speakers are told apart',
      reset: ['ui_prefs'],
    },
    'ondrelle.design.v1': { owner: 'voice design', holds: 'its draft', reset: ['content'] },
    'ondrelle.gallery.favorites.v1': { owner: 'gallery', holds: 'the voices with a star', reset: ['ui_prefs'] },
    'kestrane.app': {
      owner: 'root store',
      holds: 'what no other row has, and all of it by older versions',
      reset: ['content'],
    },
    'ondrelle.longform.v1': {
      owner: 'long-form',
      holds: 'the story and the audiobook, as older versions wrote them',
      reset: ['content'],
    },
    'ondrelle.workflows.v1': { owner: 'workflows', holds: 'the workflows that were drawn', reset: ['content'] },
    'ondrelle.workflows.unreadable': {
      owner: 'workflows',
      holds: 'workflows that this version can’t read',
      reset: ['content'],
    },
    'ondrelle.setup.in-progress.v1': { owner: 'first start', holds: 'it was begun', reset: [] },
    'ondrelle.setup.analytics-consent.v1': {
      owner: 'usage',
      holds: 'the answer that was given before there was a backend',
      reset: [],
    },
    'ondrelle.setup.backend-first-ready.v1': { owner: 'usage', holds: 'the first start was counted', reset: [] },
    'ondrelle.setup.complete.v1': { owner: 'first start', holds: 'it was finished', reset: [] },
    'ondrelle.nav-width': { owner: 'layout', holds: 'the navigation’s width', reset: [] },
    'ondrelle.secondary-sidebar.*': { owner: 'layout', holds: 'a pane’s width, by its size', reset: ['ui_prefs'] },
    'ondrelle.language-recents.*.v1': { owner: 'languages', holds: 'languages chosen last, by list', reset: [] },
    'ondrelle.voice-picker-sort': { owner: 'cloning', holds: 'the order of the voices', reset: [] },
    'ondrelle.clone.expression-tip.v1': { owner: 'cloning', holds: 'the tip was seen', reset: [] },
    'ondrelle.clone.steps-migrated.v1': { owner: 'cloning', holds: 'an old default was replaced', reset: [] },
    'ondrelle.cloud-sync.agreed': {
      owner: 'cloud sync',
      holds: 'which settings other devices have heard of',
      reset: [],
    },
    'ondrelle.journal': { owner: 'storage', holds: 'the number of each text’s last write', reset: [] },
    'ondrelle.kit-recents.v1': { owner: 'kit', holds: 'choices made on the developers’ page', reset: [] },
  },
  /** In local storage too, but written by the client for a plain browser alone, so that no copy is made of them. */
  credentials: {
    ks_api_key: { owner: 'client', holds: 'a master key, as older versions kept it', reset: [] },
    ks_admin_session: { owner: 'client', holds: 'the session that a master key was exchanged for', reset: [] },
    ks_admin_session_epoch: { owner: 'client', holds: 'how often the session was ended', reset: [] },
    ks_backend_url: { owner: 'client', holds: 'the address of the backend', reset: [] },
  },
  /** Unsaved work, files included; see `use-draft.ts`, and `kept-document.ts` for what can be long. */
  drafts: {
    stories: { owner: 'long-form', holds: 'the story that is open', reset: ['content'] },
    audiobook: { owner: 'long-form', holds: 'the audiobook that is open', reset: ['content'] },
    'unreadable-longform': {
      owner: 'long-form',
      holds: 'a story or an audiobook that this version can’t read',
      reset: ['content'],
    },
    'begun-books': {
      owner: 'long-form',
      holds: 'stories and audiobooks as they were when they began to be spoken',
      reset: ['content'],
    },
    dub: { owner: 'dubbing', holds: 'the dub that is open, and how far its steps are', reset: ['content'] },
    clip: { owner: 'voices', holds: 'the recordings and files that are no saved voices yet', reset: ['content'] },
    'recorded-clip': { owner: 'voices', holds: 'a recording that was cut off', reset: ['content'] },
    'recorded-replacement': {
      owner: 'voices',
      holds: 'the same, for the clip of a saved voice',
      reset: ['content'],
    },
    'recorded-consent': { owner: 'voices', holds: 'the same, in which its owner agrees', reset: ['content'] },
    'recorded-speech': { owner: 'transcripts', holds: 'the same, to be written down', reset: ['content'] },
    'waiting-speech': {
      owner: 'transcripts',
      holds: 'whole recordings that have not become a text yet',
      reset: ['content'],
    },
    'unheard-dictation': {
      owner: 'dictation',
      holds: 'dictated sound that has not become words yet',
      reset: ['content'],
    },
    'recorded-dictation': {
      owner: 'dictation',
      holds: 'what is being dictated, until it has become words',
      reset: ['content'],
    },
    'recorded-source': { owner: 'tools', holds: 'the same, to be said in another voice', reset: ['content'] },
    'waiting-source': {
      owner: 'tools',
      holds: 'whole recordings that nobody has heard in another voice yet',
      reset: ['content'],
    },
    'replaced-scripts': {
      owner: 'cloning',
      holds: 'scripts that gave way to an earlier take or another text',
      reset: ['content'],
    },
    'designs-aside': {
      owner: 'voice design',
      holds: 'unsaved designs that gave way to another voice',
      reset: ['content'],
    },
    'new-call': { owner: 'calls', holds: 'what is entered to phone somebody', reset: ['content'] },
    'words-on-call': { owner: 'calls', holds: 'what is typed to be said on a call', reset: ['content'] },
    'new-design': { owner: 'voice design', holds: 'the name that a design is to be saved by', reset: ['content'] },
    'new-voice': { owner: 'voices', holds: 'what is entered to save a clip as a voice', reset: ['content'] },
    'new-voice-portrait': { owner: 'voices', holds: 'the portrait chosen for it', reset: ['content'] },
    'edited-voice': { owner: 'voices', holds: 'unsaved changes of a saved voice', reset: ['content'] },
    'edited-voice-clip': {
      owner: 'voices',
      holds: 'the clip that is to take its present one’s place',
      reset: ['content'],
    },
  },
  databases: {
    'ondrelle.kept': { owner: 'storage', holds: 'the drafts, and each text once more: see `journal.ts`', reset: [] },
    'kestrane.longform': { owner: 'root store', holds: 'the long-form draft’s documents', reset: ['content'] },
    'ondrelle.workflow-runs': {
      owner: 'workflows',
      holds: 'imported clips, and what runs have made',
      reset: ['content'],
    },
    'ondrelle.electron.longform.projects': {
      owner: 'long-form',
      holds: 'the library of stories and audiobooks',
      reset: ['content'],
    },
  },
} as const satisfies Record<string, Record<string, StoredRow>>;

/**
 * Turns a key with a star into a pattern and leaves the others as they are.
 * 'ondrelle.language-recents.*.v1' splits into the start 'ondrelle.language-recents.' and the end
 * '.v1', which accepts 'ondrelle.language-recents.abc.v1' but not the same without '.v1'. The text
 * between may also be empty. `Key` has to stand bare before `extends`: only so does the condition
 * take each member of a union by itself. Only the first star is replaced, so a second one in a key
 * would stay a literal star.
 */
type Filled<Key> = Key extends `${infer Start}*${infer End}` ? `${Start}${string}${End}` : Key;

/**
 * Built from `texts` alone: the names under `credentials` are no members, so `readStored` or
 * `queueJsonWrite` can't be called with 'ks_api_key' unless somebody casts. Because starred rows
 * are filled in, a valid key needn't be a property of the table: 'ondrelle.secondary-sidebar.abc'
 * fits this type, yet `storedKeys.texts` has only the row with the star. Looking up a row by such
 * a key therefore needs the pattern matched first.
 */
export type StoredKey = Filled<keyof typeof storedKeys.texts>;
/**
 * The bare names, without `Filled`, since no draft has a star. None contains a slash either, and
 * that has to stay so: the slash parts the name from what follows in a `PartKey`. 'new-voice' is
 * also the beginning of 'new-voice-portrait', and only the slash tells 'new-voice/abc' from a key
 * of the other. `moveOlderDrafts` still looks under several bare names for what older versions
 * left, so renaming one of those rows would leave that work unfound.
 */
export type DraftKey = keyof typeof storedKeys.drafts;
/** Of a draft that is written in parts, see `kept-document.ts`, or that there is one of for each voice, clip or call. */
export type PartKey = `${DraftKey}/${string}`;
/**
 * The names as they stand, with no pattern. The row of 'ondrelle.kept' has an empty `reset`
 * although the drafts it holds are marked 'content': what becomes of a draft is told by its own
 * row, not by that of the database around it. The other three databases name 'content' themselves.
 */
export type DatabaseName = keyof typeof storedKeys.databases;
