/*
 * Joins the English texts of the page, the spare ones and the samples into one tree with its
 * namespaces in a fixed order. The first two are merged group by group, the samples get a
 * namespace of their own, and the top level is then rebuilt in sorted order. wantedTexts walks the
 * tree in that order.
 */
import * as asked from '#page/i18n/locales/en.ts';
import samples from '#page/i18n/samples.ts';
import * as spare from '#page/i18n/spare.ts';
import type { Texts } from './catalogue-texts.ts';

/** Every catalogue has its namespaces in this order. */
const NAMESPACES = `
  cloneEmotion expression cloneQuality presetVoice audioQuality agentWorkspace siteBrowser sidebarTools homeUi
  twilioIntegration tts permissions pronunciation preferences themeAppearance cloneFlow profileIdentity
  synthesisState scriptEdit referenceAsr engineSidebar paneActions modelSettings modelMaintenance transcriptions
  engineRuntime clone designWorkspace dub dub_workflow common dubWorkspace player logs settings gallery batch
  dictation tools projects projectActions sidebar app stories audiobook credentials about privacy updates
  exportModal models backend bootstrap capture voicePanel trimmer voice_profile nav profiles compare demo setup
  consent account cloudsync firstrun asr_missing contact donate support enterprise reportBug crash errors
  segmentEditing sharing convert glossary segment update openapi keyboard checkpoint header license engines
  performanceProfile recording tts_errors network repairAgent dubIntegrity dubStyle dubActivity supportPlans
  integrationCatalog directoryExamples calls workflows workflowRun voiceSelector performanceHardware voiceControls
  languagePicker modelLicense mobile failureCause failureClass failureAction modelInstall disabledReason ggufQuant
  gpuOffer pauseFill setupHelp videoExport sfx backendUnreachable
`
  .trim()
  .split(/\s+/);

/**
 * A namespace that isn't listed, such as samples, goes to the end. Several of them keep their
 * order, since the sort is stable.
 */
const inOrder = (name: string) => {
  const place = NAMESPACES.indexOf(name);
  return place < 0 ? NAMESPACES.length : place;
};

/**
 * Groups on both sides are merged at every depth; otherwise the value from more wins. {a: {x, y}}
 * and {a: {y, z}} give {a: {x, y, z}} with the second y. Each level is copied first, as an
 * imported module's namespace can't be written to.
 */
function merged(texts: Texts, more: Texts): Texts {
  const all = { ...texts };
  for (const [key, value] of Object.entries(more)) {
    const present = all[key];
    all[key] = typeof value === 'object' && typeof present === 'object' ? merged(present, value) : value;
  }
  return all;
}

/**
 * Standing last, samples would replace a whole namespace of that name instead of merging with it.
 */
const all: Texts = { ...merged(asked, spare), samples };

/** All English texts, also those that the start does without: what translations are made from. */
export const english: Texts = Object.fromEntries(
  Object.keys(all)
    .toSorted((one, other) => inOrder(one) - inOrder(other))
    .map((name) => [name, all[name]!]),
);
