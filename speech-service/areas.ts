import { api } from './areas/api.ts';
import { archetypes } from './areas/archetypes.ts';
import { audio } from './areas/audio.ts';
import { audiobook } from './areas/audiobook.ts';
import { batch } from './areas/batch.ts';
import { calls } from './areas/calls.ts';
import { cleanAudio } from './areas/clean-audio.ts';
import { community } from './areas/community.ts';
import { convert } from './areas/convert.ts';
import { demoAudio } from './areas/demo-audio.ts';
import { design } from './areas/design.ts';
import { dictation } from './areas/dictation.ts';
import { dub } from './areas/dub.ts';
import { engines } from './areas/engines.ts';
import { exported } from './areas/export.ts';
import { gallery } from './areas/gallery.ts';
import { generate } from './areas/generate.ts';
import { glossary } from './areas/glossary.ts';
import { health } from './areas/health.ts';
import { history } from './areas/history.ts';
import { jobs } from './areas/jobs.ts';
import { longform } from './areas/longform.ts';
import { mcp } from './areas/mcp.ts';
import { mediaTools } from './areas/media-tools.ts';
import { model } from './areas/model.ts';
import { models } from './areas/models.ts';
import { personalities } from './areas/personalities.ts';
import { personas } from './areas/personas.ts';
import { profileImages } from './areas/profile-images.ts';
import { profiles } from './areas/profiles.ts';
import { projectBundles } from './areas/project-bundles.ts';
import { projects } from './areas/projects.ts';
import { pronunciation } from './areas/pronunciation.ts';
import { setup } from './areas/setup.ts';
import { stats } from './areas/stats.ts';
import { stories } from './areas/stories.ts';
import { sysinfo } from './areas/sysinfo.ts';
import { system } from './areas/system.ts';
import { tasks } from './areas/tasks.ts';
import { tools } from './areas/tools.ts';
import { transcribe } from './areas/transcribe.ts';
import { v1 } from './areas/v1.ts';
import { watermark } from './areas/watermark.ts';
import type { Route } from './http/route.ts';

/** One area for each first part of a path. */
export const areas: readonly (readonly Route[])[] = [
  api,
  archetypes,
  audio,
  audiobook,
  batch,
  calls,
  cleanAudio,
  community,
  convert,
  demoAudio,
  design,
  dictation,
  dub,
  engines,
  exported,
  gallery,
  generate,
  glossary,
  health,
  history,
  jobs,
  longform,
  mcp,
  mediaTools,
  model,
  models,
  personalities,
  personas,
  profileImages,
  profiles,
  projectBundles,
  projects,
  pronunciation,
  setup,
  stats,
  stories,
  sysinfo,
  system,
  tasks,
  tools,
  transcribe,
  v1,
  watermark,
];
