/**
 * What each answer of the backend is kept under. Who changes something on the backend names here what that makes old; a
 * key that isn't listed fails the type check wherever it is used.
 */
export const queryKeys = {
  /** Begins like that of the fast mode: what makes one old makes both. */
  accurateReadiness: ['transcription-readiness', 'accurate'],
  archetypeCategories: ['archetype-categories'],
  // The library compares keys by content, so a new object with equal filters finds the same
  // answer, in whatever order its fields stand.
  archetypeFavorites: (filters: object) => ['archetypes-favorites', filters] as const,
  // Keys match by whole elements from the start, so making these old doesn't touch
  // 'archetypes-favorites'. Used as a filter, `archetypes({})` matches every set of filters,
  // because objects are compared in part.
  archetypes: (filters: object) => ['archetypes', filters] as const,
  audioCppRuntime: ['audiocpp-runtime-install'],
  audioQuality: (path: string | null) => ['audio-quality', path] as const,
  asrServer: ['asr-openai-compat'],
  backendConnection: ['backend-connection'],
  cloudSyncDevices: ['cloud-sync-devices'],
  cloudSyncStatus: ['cloud-sync-status'],
  /** All views of the queue at once. */
  batchJobLists: ['batch-jobs'],
  // Begins with `batchJobLists`, so that key reaches all three views, while a key from here
  // reaches one alone.
  batchJobs: (view: 'active' | 'done' | 'retryable') => ['batch-jobs', view] as const,
  /** All that is kept of calls at once. */
  calls: ['calls'],
  // The word 'detail' keeps ids apart from the fixed keys beside it: `call('list')` gives
  // ['calls', 'detail', 'list'] and never meets `callList`.
  call: (id: string) => ['calls', 'detail', id] as const,
  callList: ['calls', 'list'],
  callReadiness: ['calls', 'readiness'],
  callSettings: ['calls', 'settings'],
  changelog: ['changelog', 5],
  communityGallery: (pack: string, language: string) => ['community-gallery', pack, language] as const,
  computeDevice: ['compute-device'],
  cudaDevice: ['cuda-device'],
  databaseBackup: ['db-backup'],
  desktopReleases: ['desktop-release-history'],
  deviceUsage: ['sysinfo'],
  diarisationStatus: ['diarisation-status'],
  dictationDemo: ['dictation-demo-assets'],
  dictationRefinement: ['dictation-refinement'],
  dictationSettings: ['settings-dictation'],
  dictationShortcut: ['dictation-shortcut-prefs'],
  dubHistory: ['dub-history'],
  dubbingDemo: ['dubbing-demo'],
  engineInstall: (engineId: string) => ['engine-install', engineId] as const,
  engines: ['engines'],
  exportHistory: ['export-history'],
  communitySubmit: ['community-submit'],
  galleryImports: ['gallery-imports'],
  glossary: (jobId: string) => ['glossary', jobId] as const,
  ggufResident: ['gguf-resident'],
  ggufQuants: ['gguf-quants'],
  githubStars: ['github-star-count'],
  gpuOffer: ['gguf-gpu-offer'],
  gpuReport: ['gpu-report'],
  hfMirror: ['hf-mirror'],
  hfTokenState: ['hf-token-state'],
  history: ['history'],
  // The order of `targets` counts: ['de', 'fr'] and ['fr', 'de'] are kept as two answers. A caller
  // that wants one for both has to bring them into a fixed order first.
  languagePacks: (source: string | undefined, jobId: string | null, targets: readonly string[]) =>
    ['argos-language-packs', source, jobId, targets] as const,
  llmProviders: ['llm-providers'],
  llmSkills: ['llm-skills'],
  loadedModels: ['loaded-models'],
  localModelPath: (family: string, engineId: string) => ['local-model-path', family, engineId] as const,
  longformJobs: ['longform-jobs'],
  longformProjects: ['longform-projects'],
  longformRecovery: ['longform-recovery'],
  longformTtsCapabilities: ['longform-tts-capabilities'],
  mediaTools: ['media-tools'],
  modelCatalogue: ['model-catalogue'],
  modelInstallJobs: ['model-install-jobs'],
  modelLicence: (repoId: string) => ['model-licence', repoId] as const,
  modelRecommendations: ['model-recommendations'],
  modelsDirectory: ['models-directory'],
  modelStatus: ['sidebar-model-status'],
  nativeShortcut: ['native-shortcut'],
  offloadAfterGeneration: ['offload-after-generation'],
  performanceProfile: ['performance-profile'],
  permissions: ['permissions'],
  personalities: ['personalities'],
  profiles: ['profiles'],
  profileUsage: (id: string) => ['profile-usage', id] as const,
  projectHandoff: ['project-handoff'],
  projects: ['projects'],
  resetScan: ['storage-report', 'reset'],
  pythonRuntime: ['python-runtime'],
  setupPreflight: ['setup-preflight'],
  setupStatus: ['setup-status'],
  sfxStatus: ['sfx-status'],
  sidebarDiarisation: ['sidebar-diarisation'],
  storageReport: ['storage-report'],
  systemInfo: ['system-info'],
  systemNotes: ['system-notifications'],
  torchCompileDisabled: ['torch-compile-disabled'],
  transcriptionReadiness: ['transcription-readiness'],
  translationEngines: ['translation-engines'],
  uninstallScan: ['storage-report', 'uninstall'],
  videoExport: ['video-export'],
  voicePreviews: ['voice-preview-cache'],
} as const;

/** What the engines of all families say of themselves: any change of a model, an engine or a tier can make it old. */
export const engineStateKeys = [
  queryKeys.engines,
  queryKeys.modelStatus,
  queryKeys.loadedModels,
  queryKeys.translationEngines,
  queryKeys.dictationSettings,
  queryKeys.diarisationStatus,
  queryKeys.sidebarDiarisation,
] as const;

/**
 * A function entry yields what it returns, and a plain tuple stays as it is. `never[]` lets
 * functions with any parameters match, so `call` gives readonly ['calls', 'detail', string].
 */
type KeyOf<Entry> = Entry extends (...values: never[]) => infer Key ? Key : Entry;

/**
 * Merges with the library's own types instead of replacing them, which works because this file is
 * a module with imports or exports.
 */
declare module '@tanstack/react-query' {
  interface Register {
    /**
     * The mapped type turns each entry into its key, and the index at the end makes one union of
     * them, so a new entry joins by itself. It rests on the `as const` above: without it the plain
     * entries would widen to string[], and any list of strings would pass as a key.
     */
    queryKey: { [Name in keyof typeof queryKeys]: KeyOf<(typeof queryKeys)[Name]> }[keyof typeof queryKeys];
  }
}
