import cloneEmotion from './en/cloneEmotion.ts';
import expression from './en/expression.ts';
import cloneQuality from './en/cloneQuality.ts';
import presetVoice from './en/presetVoice.ts';
import audioQuality from './en/audioQuality.ts';
import agentWorkspace from './en/agentWorkspace.ts';
import siteBrowser from './en/siteBrowser.ts';
import sidebarTools from './en/sidebarTools.ts';
import homeUi from './en/homeUi.ts';
import twilioIntegration from './en/twilioIntegration.ts';
import tts from './en/tts.ts';
import permissions from './en/permissions.ts';
import pronunciation from './en/pronunciation.ts';
import preferences from './en/preferences.ts';
import themeAppearance from './en/themeAppearance.ts';
import cloneFlow from './en/cloneFlow.ts';
import profileIdentity from './en/profileIdentity.ts';
import synthesisState from './en/synthesisState.ts';
import scriptEdit from './en/scriptEdit.ts';
import referenceAsr from './en/referenceAsr.ts';
import engineSidebar from './en/engineSidebar.ts';
import paneActions from './en/paneActions.ts';
import modelSettings from './en/modelSettings.ts';
import modelMaintenance from './en/modelMaintenance.ts';
import transcriptions from './en/transcriptions.ts';
import engineRuntime from './en/engineRuntime.ts';
import clone from './en/clone.ts';
import designWorkspace from './en/designWorkspace.ts';
import dub from './en/dub.ts';
import dub_workflow from './en/dub_workflow.ts';
import common from './en/common.ts';
import dubWorkspace from './en/dubWorkspace.ts';
import player from './en/player.ts';
import logs from './en/logs.ts';
import settings from './en/settings.ts';
import gallery from './en/gallery.ts';
import batch from './en/batch.ts';
import dictation from './en/dictation.ts';
import tools from './en/tools.ts';
import projects from './en/projects.ts';
import projectActions from './en/projectActions.ts';
import sidebar from './en/sidebar.ts';
import app from './en/app.ts';
import stories from './en/stories.ts';
import audiobook from './en/audiobook.ts';
import credentials from './en/credentials.ts';
import about from './en/about.ts';
import privacy from './en/privacy.ts';
import updates from './en/updates.ts';
import exportModal from './en/exportModal.ts';
import models from './en/models.ts';
import backend from './en/backend.ts';
import backendUnreachable from './en/backendUnreachable.ts';
import bootstrap from './en/bootstrap.ts';
import capture from './en/capture.ts';
import voicePanel from './en/voicePanel.ts';
import trimmer from './en/trimmer.ts';
import voice_profile from './en/voice_profile.ts';
import nav from './en/nav.ts';
import profiles from './en/profiles.ts';
import compare from './en/compare.ts';
import demo from './en/demo.ts';
import setup from './en/setup.ts';
import consent from './en/consent.ts';
import account from './en/account.ts';
import cloudsync from './en/cloudsync.ts';
import firstrun from './en/firstrun.ts';
import asr_missing from './en/asr_missing.ts';
import contact from './en/contact.ts';
import donate from './en/donate.ts';
import support from './en/support.ts';
import reportBug from './en/reportBug.ts';
import crash from './en/crash.ts';
import errors from './en/errors.ts';
import segmentEditing from './en/segmentEditing.ts';
import sharing from './en/sharing.ts';
import convert from './en/convert.ts';
import glossary from './en/glossary.ts';
import segment from './en/segment.ts';
import update from './en/update.ts';
import openapi from './en/openapi.ts';
import keyboard from './en/keyboard.ts';
import checkpoint from './en/checkpoint.ts';
import header from './en/header.ts';
import license from './en/license.ts';
import engines from './en/engines.ts';
import performanceProfile from './en/performanceProfile.ts';
import recording from './en/recording.ts';
import tts_errors from './en/tts_errors.ts';
import network from './en/network.ts';
import repairAgent from './en/repairAgent.ts';
import dubIntegrity from './en/dubIntegrity.ts';
import dubStyle from './en/dubStyle.ts';
import dubActivity from './en/dubActivity.ts';
import supportPlans from './en/supportPlans.ts';
import integrationCatalog from './en/integrationCatalog.ts';
import calls from './en/calls.ts';
import workflows from './en/workflows.ts';
import workflowRun from './en/workflowRun.ts';
import voiceSelector from './en/voiceSelector.ts';
import performanceHardware from './en/performanceHardware.ts';
import voiceControls from './en/voiceControls.ts';
import languagePicker from './en/languagePicker.ts';
import modelLicense from './en/modelLicense.ts';
import mobile from './en/mobile.ts';
import failureCause from './en/failureCause.ts';
import failureClass from './en/failureClass.ts';
import failureAction from './en/failureAction.ts';
import modelInstall from './en/modelInstall.ts';
import disabledReason from './en/disabledReason.ts';
import ggufQuant from './en/ggufQuant.ts';
import gpuOffer from './en/gpuOffer.ts';
import pauseFill from './en/pauseFill.ts';
import setupHelp from './en/setupHelp.ts';
import videoExport from './en/videoExport.ts';
import sfx from './en/sfx.ts';

/** The built-in texts, one file for each namespace. They define which keys exist and what values each takes. */
export const english = {
  cloneEmotion,
  expression,
  cloneQuality,
  presetVoice,
  audioQuality,
  agentWorkspace,
  siteBrowser,
  sidebarTools,
  homeUi,
  twilioIntegration,
  tts,
  permissions,
  pronunciation,
  preferences,
  themeAppearance,
  cloneFlow,
  profileIdentity,
  synthesisState,
  scriptEdit,
  referenceAsr,
  engineSidebar,
  paneActions,
  modelSettings,
  modelMaintenance,
  transcriptions,
  engineRuntime,
  clone,
  designWorkspace,
  dub,
  dub_workflow,
  common,
  dubWorkspace,
  player,
  logs,
  settings,
  gallery,
  batch,
  dictation,
  tools,
  projects,
  projectActions,
  sidebar,
  app,
  stories,
  audiobook,
  credentials,
  about,
  privacy,
  updates,
  exportModal,
  models,
  backend,
  backendUnreachable,
  bootstrap,
  capture,
  voicePanel,
  trimmer,
  voice_profile,
  nav,
  profiles,
  compare,
  demo,
  setup,
  consent,
  account,
  cloudsync,
  firstrun,
  asr_missing,
  contact,
  donate,
  support,
  reportBug,
  crash,
  errors,
  segmentEditing,
  sharing,
  convert,
  glossary,
  segment,
  update,
  openapi,
  keyboard,
  checkpoint,
  header,
  license,
  engines,
  performanceProfile,
  recording,
  tts_errors,
  network,
  repairAgent,
  dubIntegrity,
  dubStyle,
  dubActivity,
  supportPlans,
  integrationCatalog,
  calls,
  workflows,
  workflowRun,
  voiceSelector,
  performanceHardware,
  voiceControls,
  languagePicker,
  modelLicense,
  mobile,
  failureCause,
  failureClass,
  failureAction,
  modelInstall,
  disabledReason,
  ggufQuant,
  gpuOffer,
  pauseFill,
  setupHelp,
  videoExport,
  sfx,
} as const;
