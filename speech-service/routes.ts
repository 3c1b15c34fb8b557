import { api } from './routes/api.ts';
import { archetypes } from './routes/archetypes.ts';
import { audio } from './routes/audio.ts';
import { audiobook } from './routes/audiobook.ts';
import { batch } from './routes/batch.ts';
import { calls } from './routes/calls.ts';
import { cleanAudio } from './routes/clean-audio.ts';
import { community } from './routes/community.ts';
import { convert } from './routes/convert.ts';
import { demoAudio } from './routes/demo-audio.ts';
import { design } from './routes/design.ts';
import { dictation } from './routes/dictation.ts';
import { dub } from './routes/dub.ts';
import { engines } from './routes/engines.ts';
import { exported } from './routes/export.ts';
import { gallery } from './routes/gallery.ts';
import { generate } from './routes/generate.ts';
import { glossary } from './routes/glossary.ts';
import { health } from './routes/health.ts';
import { history } from './routes/history.ts';
import { jobs } from './routes/jobs.ts';
import { longform } from './routes/longform.ts';
import { mcp } from './routes/mcp.ts';
import { mediaTools } from './routes/media-tools.ts';
import { model } from './routes/model.ts';
import { models } from './routes/models.ts';
import { personalities } from './routes/personalities.ts';
import { personas } from './routes/personas.ts';
import { profileImages } from './routes/profile-images.ts';
import { profiles } from './routes/profiles.ts';
import { projectBundles } from './routes/project-bundles.ts';
import { projects } from './routes/projects.ts';
import { pronunciation } from './routes/pronunciation.ts';
import { setup } from './routes/setup.ts';
import { stats } from './routes/stats.ts';
import { stories } from './routes/stories.ts';
import { sysinfo } from './routes/sysinfo.ts';
import { system } from './routes/system.ts';
import { tasks } from './routes/tasks.ts';
import { tools } from './routes/tools.ts';
import { transcribe } from './routes/transcribe.ts';
import { v1 } from './routes/v1.ts';
import { watermark } from './routes/watermark.ts';
import type { Route } from './http/route.ts';

/** One file for each first part of a path. */
export const allRoutes: readonly (readonly Route[])[] = [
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
