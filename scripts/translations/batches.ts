/** What is translated together, in the order in which it is done: the first batches fix the words for the rest. */
const BATCHES = [
  `backendUnreachable common preferences themeAppearance paneActions sidebar app nav keyboard header languagePicker
  player siteBrowser homeUi backend bootstrap setup firstrun setupHelp consent demo`,
  `clone cloneEmotion expression cloneQuality presetVoice audioQuality tts cloneFlow profileIdentity synthesisState
  scriptEdit referenceAsr voicePanel trimmer voiceControls tts_errors disabledReason`,
  `designWorkspace gallery voice_profile profiles compare voiceSelector convert sfx tools projects projectActions
  mobile batch`,
  `dub dub_workflow dubWorkspace segmentEditing segment checkpoint dubIntegrity dubStyle dubActivity glossary
  exportModal pauseFill videoExport`,
  'stories audiobook samples transcriptions dictation capture recording asr_missing permissions pronunciation',
  `modelSettings modelMaintenance models modelInstall modelLicense license engines engineSidebar engineRuntime
  ggufQuant gpuOffer performanceProfile performanceHardware sidebarTools`,
  'settings credentials about privacy logs sharing network openapi supportPlans',
  'twilioIntegration calls workflows workflowRun integrationCatalog directoryExamples',
  `account cloudsync updates update support donate contact enterprise reportBug crash errors failureCause failureClass
  failureAction repairAgent agentWorkspace`,
].map((names) => names.trim().split(/\s+/));

/** What the speech service says. */
export const SPEECH_BATCH = BATCHES.length + 1;
/** The texts that no screen asks for. */
export const SPARE_BATCH = SPEECH_BATCH + 1;

/** A new namespace belongs to the last batch until it gets a better place. */
export function batchOf(key: string): number {
  const place = BATCHES.findIndex((names) => names.includes(key.split('.')[0]!));
  return place < 0 ? BATCHES.length : place + 1;
}
