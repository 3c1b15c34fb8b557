import type { AgentFeature } from '#shared/wire/agents.ts';

/** What an agent is told of the subjects that a person has picked for it. */
export const featureGuidance: Readonly<Record<AgentFeature, string>> = {
  repair:
    'Diagnose the health of the application, its logs and failures while it runs. Restore operation and verify it.',
  setup:
    'Inspect the hardware and the installed models. Choose a performance preset that fits them, install or activate ' +
    'engines only as far as asked, and keep choices of the user that work.',
  clone:
    'Create a voice profile from a reference recording that the user provides, or use a saved one. Generate speech ' +
    'and verify the audio that comes out.',
  design: "Design a voice from the user's description and save it as a profile that can be used again.",
  dub: 'Prepare a dubbing project, transcribe and translate it, fit the segments and render the requested language.',
  transcribe: 'Transcribe the given recording with an installed speech recognition model that suits it.',
  stories: 'Build a story with scenes and a voice for each character, then render it.',
  audiobook:
    'Make an audiobook from the given text. Clean up headers, page numbers and broken lines of scanned text, and leave ' +
    'the wording as it is. Use only a few lines for a test. Pick one of the existing voices when the user lets you ' +
    'choose. Render a short preview and verify it before the whole book.',
  workflows:
    'Configure and run the requested workflow through the routes that the application supports. Place a call to ' +
    'somebody outside only when the user explicitly asks for it.',
  tools: "Use the application's own tools for processing and converting audio on the requested files.",
};
