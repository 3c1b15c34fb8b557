/*
 * Tells which ffmpeg and ffprobe are in use and lets the user switch between the system's, the
 * service's own and a picked file. The routes that switch check their candidate first and then
 * share choose, which stores the choice, puts it to use and answers with a fresh status. yt-dlp is
 * only reported on; requests to download or change programs are refused with 409.
 */
import { mediaPrograms, type MediaTool, type MediaToolsStatus, type ToolState } from '#shared/wire/machine.ts';
import { text } from '../http/fields.ts';
import { type Call, jsonRoute, route } from '../http/route.ts';
import { chooseTools, findProgram, findTool, howToGetTools, ownTool } from '../media/tools.ts';
import { mediaVersion, versionOf } from '../media/versions.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { ToolChoices } from '../state/choices.ts';
import { redeem } from '../state/grants.ts';

/**
 * A program counts as ok only if it tells its version. One that is found but does not answer keeps
 * its path and origin in the reply, with ok false.
 */
async function describeTool(tool: MediaTool): Promise<ToolState> {
  const found = findTool(tool);
  const version = found && (await mediaVersion(tool, found.path));
  return {
    ok: version !== undefined,
    version,
    path: found?.path,
    origin: found?.origin,
    own: ownTool(tool) !== undefined,
  };
}

async function describeTools(): Promise<MediaToolsStatus> {
  // Taken apart by position, so mediaPrograms has to list ffmpeg first and ffprobe second. Both
  // are asked at the same time.
  const [ffmpeg, ffprobe] = await Promise.all(mediaPrograms.map(describeTool));
  const downloader = findProgram('yt-dlp');
  // Takes the first word of the output if it starts with a digit: "1.2.3 x" gives 1.2.3.
  const version = downloader && (await versionOf(downloader, ['--version'], /^(\d\S*)/));
  // One working program is not enough, both have to be ok.
  return {
    ready: ffmpeg?.ok === true && ffprobe?.ok === true,
    tools: { ffmpeg, ffprobe, ytdlp: { version, own: false } },
    // This service has nothing to download the programs from, so no such work is ever under way.
    ops: {},
  };
}

/**
 * Comparing with the known names turns the free text of the path into a MediaTool without a cast.
 */
function toolOf({ params }: Call): MediaTool {
  const tool = mediaPrograms.find((name) => name === params['tool']);
  if (!tool) throw notFound('Tool');
  return tool;
}

async function choose(service: Service, tool: MediaTool, choice: ToolChoices[MediaTool]) {
  await service.preferences.change(({ media_tools = {} }) => {
    // Takes the old choice for this tool out and leaves the other tool's alone.
    const { [tool]: _, ...others } = media_tools;
    // Without a choice the entry is dropped, not stored as undefined: { ffmpeg: 'system', ffprobe:
    // 'system' } with ffmpeg cleared leaves { ffprobe: 'system' }.
    return { media_tools: choice ? { ...others, [tool]: choice } : others };
  });
  // Has to come after the change, whose result it reads, and before the status, which would
  // otherwise describe the program used until now.
  chooseTools(service.preferences.choices.media_tools);
  return await describeTools();
}

export const mediaTools = [
  route('GET /media-tools/status', 'The programs that read and write other formats', describeTools),

  route('POST /media-tools/acquire', 'Download the programs: this service has nowhere to get them from', () => {
    throw new Refusal(409, `This speech backend cannot download ffmpeg. ${howToGetTools}`);
  }),

  ...['update', 'restore'].map((change) =>
    route(`POST /media-tools/ytdlp/${change}`, 'Change the version of yt-dlp: it belongs to the system here', () => {
      throw new Refusal(409, 'yt-dlp belongs to your system here. Install or update it there.');
    }),
  ),

  route('POST /media-tools/{tool}/use-system', "Use the system's own program", async (call) => {
    const tool = toolOf(call);
    const path = findProgram(tool);
    // Finding the file is not enough; it also has to answer with a version before it is chosen.
    if (!path || !(await mediaVersion(tool, path)))
      throw new Refusal(409, `Your system has no ${tool}. ${howToGetTools}`);
    return await choose(call.service, tool, 'system');
  }),

  route('POST /media-tools/{tool}/restore', 'Use the program that this service was started with', async (call) => {
    const tool = toolOf(call);
    // Clearing the choice names no program, so whether there is an own one has to be settled
    // before.
    if (!ownTool(tool)) throw new Refusal(409, `This speech backend has no ${tool} of its own.`);
    return await choose(call.service, tool, undefined);
  }),

  jsonRoute(
    'POST /media-tools/{tool}/custom-path',
    'Use a program that the user picked',
    { authorization: text },
    async (call, { authorization }) => {
      const tool = toolOf(call);
      // The request carries an authorization, not a path. Redeeming it gives the path, with the
      // tool as the kind asked for.
      const path = await redeem(call.service.settings.dataDir, authorization, { kind: tool });
      // Tried before it is stored, so a file that is not the program leaves the former choice in
      // force.
      if (!(await mediaVersion(tool, path))) throw new Refusal(422, `The chosen file is not ${tool}`);
      return await choose(call.service, tool, { path });
    },
  ),
];
