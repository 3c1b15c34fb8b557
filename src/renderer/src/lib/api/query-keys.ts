/**
 * What each answer of the backend is kept under. Who changes something on the backend names here what that makes old; a
 * key that isn't listed fails the type check wherever it is used.
 */
export const queryKeys = {
  audioQuality: (path: string | null) => ['audio-quality', path] as const,
  backendConnection: ['backend-connection'],
  diarisationStatus: ['diarisation-status'],
  dictationSelection: ['sidebar-dictation'],
  dictationSettings: ['settings-dictation'],
  dubHistory: ['dub-history'],
  engines: ['engines'],
  exportHistory: ['export-history'],
  ggufQuants: ['gguf-quants'],
  githubStars: ['github-star-count'],
  gpuOffer: ['gguf-gpu-offer'],
  gpuReport: ['gpu-report'],
  history: ['history'],
  llmProviders: ['llm-providers'],
  llmSkills: ['llm-skills'],
  loadedModels: ['loaded-models'],
  longformProjects: ['longform-projects'],
  modelCatalogue: ['model-catalogue'],
  modelInstallJobs: ['model-install-jobs'],
  modelLicence: (repoId: string) => ['model-licence', repoId] as const,
  modelRecommendations: ['model-recommendations'],
  modelStatus: ['sidebar-model-status'],
  performanceProfile: ['performance-profile'],
  profiles: ['profiles'],
  projects: ['projects'],
  setupStatus: ['setup-status'],
  sidebarDiarisation: ['sidebar-diarisation'],
  systemInfo: ['system-info'],
  systemNotes: ['system-notifications'],
  translationEngines: ['translation-engines'],
} as const;

type KeyOf<Entry> = Entry extends (...values: never[]) => infer Key ? Key : Entry;

declare module '@tanstack/react-query' {
  interface Register {
    queryKey: { [Name in keyof typeof queryKeys]: KeyOf<(typeof queryKeys)[Name]> }[keyof typeof queryKeys];
  }
}
