/*
 * Reports which media programs the service can use and lets the user choose where ffmpeg and
 * ffprobe come from. The changing routes share one path: requireTool checks the name, the route
 * makes sure that the wanted program is there, and choose stores the choice, applies it and
 * returns the new status. Downloads are refused, and so are changes to yt-dlp, which belongs to
 * the system.
 */
import { mediaPrograms, type MediaTool, type MediaToolsStatus, type ToolState } from '#shared/wire/machine.ts';
import * as routes from '#shared/wire/routes/media-tools.ts';
import { serve } from '../http/serve.ts';
import { chooseTools, findProgram, findTool, howToGetTools, ownTool } from '../media/tools.ts';
import { mediaVersion, versionOf } from '../media/versions.ts';
import { notFound, Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { ToolChoices } from '../state/choices.ts';
import { redeem } from '../state/grants.ts';
import { say } from '../texts.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/**
 * A program counts as ok only if it was found and also told its version. One that is found but
 * tells none keeps its path and origin in the answer, so the user can see which file is meant.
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
  // The results are taken by position, so this relies on mediaPrograms naming ffmpeg first and
  // ffprobe second.
  const [ffmpeg, ffprobe] = await Promise.all(mediaPrograms.map(describeTool));
  const downloader = findProgram('yt-dlp');
  // The pattern takes the first word of the output if it begins with a digit: "7.1 beta" gives
  // "7.1".
  const version = downloader && (await versionOf(downloader, ['--version'], /^(\d\S*)/));
  return {
    ready: ffmpeg?.ok === true && ffprobe?.ok === true,
    tools: { ffmpeg, ffprobe, ytdlp: { version, own: false } },
    // This service has nothing to download the programs from, so no such work is ever under way.
    ops: {},
  };
}

/**
 * Narrows the text from the path to a MediaTool; the other functions take only that type.
 */
function requireTool(wanted: string): MediaTool {
  const tool = mediaPrograms.find((name) => name === wanted);
  if (!tool) throw notFound(say('Tool not found'));
  return tool;
}

async function choose(service: Service, tool: MediaTool, choice: ToolChoices[MediaTool]) {
  await service.preferences.change(({ media_tools = {} }) => {
    // The old entry is dropped before a new one is set, so without a choice the tool has no key at
    // all. From { ffmpeg: 'system', ffprobe: 'system' }, restoring ffmpeg leaves { ffprobe:
    // 'system' }.
    const { [tool]: _, ...others } = media_tools;
    return { media_tools: choice ? { ...others, [tool]: choice } : others };
  });
  // The stored choices have to be applied before the status is read, or the answer would describe
  // the tools as they were chosen before.
  chooseTools(service.preferences.choices.media_tools);
  return await describeTools();
}

const refuseDownloaderChange = () => {
  throw new Refusal(409, say('yt-dlp belongs to your system here. Install or update it there.'));
};

export const mediaTools = serve(routes, {
  status: describeTools,

  acquire: () => {
    throw new Refusal(409, joinSentences([say('This speech backend cannot download ffmpeg.'), howToGetTools()]));
  },

  updateDownloader: refuseDownloaderChange,
  restoreDownloader: refuseDownloaderChange,

  takeFromSystem: async ({ service, params }) => {
    const tool = requireTool(params.tool);
    const path = findProgram(tool);
    // Being found is not enough: the program must also answer with a version before the choice is
    // stored.
    if (!path || !(await mediaVersion(tool, path)))
      throw new Refusal(409, joinSentences([say('Your system has no {{tool}}.', { tool }), howToGetTools()]));
    return await choose(service, tool, 'system');
  },

  restore: async ({ service, params }) => {
    const tool = requireTool(params.tool);
    // Without this check, dropping the choice would leave the user with no program of the
    // service's own to return to.
    if (!ownTool(tool)) throw new Refusal(409, say('This speech backend has no {{tool}} of its own.', { tool }));
    return await choose(service, tool, undefined);
  },

  choose: async ({ service, params }, { authorization }) => {
    const tool = requireTool(params.tool);
    // The request carries only an authorization, and the path comes from redeeming it for this
    // kind of tool.
    const path = await redeem(service.settings.dataDir, authorization, { kind: tool });
    if (!(await mediaVersion(tool, path))) throw new Refusal(422, say('The chosen file is not {{tool}}', { tool }));
    return await choose(service, tool, { path });
  },
});
