/**
 * Covers choosing, installing and testing speech engines. The asrSetup texts differ by how an
 * engine is obtained: bundled, by a command, as a program file or from a remote server. Commands,
 * folders and version requirements come in as placeholders, so they can change without touching
 * the wording. The setupStatus texts give the reason an engine cannot be used yet. Units need
 * care: latencyMs adds "ms" to a bare number, while {{took}} in selfTestOk must bring its own
 * unit; 2, 24 and "1.3 s" give "2 s at 24 kHz in 1.3 s".
 */
export default {
  acceptLicense: 'Accept licence',
  argosRuntimeUnavailable: 'Argos runtime unavailable. Reinstall the backend or select NLLB.',
  asrSetupApplePackageInstall: 'Apple silicon only. Run this in the backend’s Python environment: {{command}}',
  asrSetupBundled: 'Comes with transformers: nothing to install. Runs on CUDA, MPS or CPU.',
  asrSetupIsolated:
    'Uses faster-whisper: nothing more to install. It transcribes in a process of its own, which can be stopped if it hangs.',
  asrSetupNemoParakeet:
    'NeMo cannot go into Ondrelle’s own Python environment: it needs {{nemoRequirement}}, and Ondrelle needs {{appRequirement}}. Do not install nemo_toolkit there; give it an environment of its own. Downloading the model does not install the engine.',
  asrSetupPackageInstall: 'Run this in the backend’s Python environment: {{command}}',
  asrSetupRemote:
    'Nothing to install. Enter an OpenAI-compatible transcription server under Settings → Models → Speech to text, then choose it in the list there. The server looks after its own models.',
  asrSetupRepairBundled:
    'Python packages that come with the backend are missing or damaged. Repair the backend, or rebuild it from source with its pinned packages, then restart.',
  asrSetupWhisperCpp: 'Put {{binary}} into {{folder}} on the backend’s computer. Runs on Vulkan, CUDA or CPU.',
  failed: 'The test failed',
  latencyMs: '{{ms}} ms',
  localInstallRequired:
    'This engine cannot be installed from here. Open Ondrelle on the computer where the backend runs and install it there, or follow the setup guide.',
  none_ready_body: 'Ondrelle can set up the engine that suits this computer best.',
  none_ready_title: 'Speech is not ready yet',
  recheck: 'Check again',
  rechecking: 'Checking…',
  selectCpuFallback: '{{engine}} runs on the processor: {{reason}}',
  selectWithCaveat: 'Switched to {{engine}}: {{reason}}',
  selfTest: 'Self-test',
  selfTestFailed: 'The self-test failed',
  selfTestOk: '{{seconds}} s at {{khz}} kHz in {{took}}',
  selfTestTimedOut: 'The self-test took too long',
  selfTestUnreachable: 'The self-test could not run. Check that Ondrelle is still running, then try again.',
  selfTesting: 'Speaking…',
  set_up: 'Set up',
  use_ready: 'Use {{engine}}',
  setupStatusFileMissing: 'A file of this engine is missing or cannot be read. Install the engine again.',
  setupStatusLicense: 'Its licence is not accepted yet. Read and accept it first.',
  setupStatusNeedsConfig: 'This engine needs to be set up first.',
  setupStatusNoMps:
    'This engine needs Apple’s graphics (MPS), which the installed PyTorch cannot use. Updating macOS or reinstalling Ondrelle usually helps.',
  setupStatusNotInstalled: 'This engine is not installed yet.',
  setupStatusNotInVersion: 'This version of Ondrelle cannot run this engine.',
  setupStatusPlatform: 'This engine does not run on this kind of computer.',
  testEngine: 'Test engine',
  testing: 'Testing…',
} as const;
