import { runTool } from './run.ts';
import { findTool } from './tools.ts';

/** How ffmpeg reaches the encoders of graphics cards. */
const ENCODERS = [
  { id: 'h264_nvenc', name: 'NVENC' },
  { id: 'h264_qsv', name: 'Quick Sync' },
  { id: 'h264_amf', name: 'AMF' },
  { id: 'h264_videotoolbox', name: 'VideoToolbox' },
  {
    id: 'h264_vaapi',
    name: 'VA-API',
    device: ['-vaapi_device', '/dev/dri/renderD128'],
    filter: 'format=nv12,hwupload',
  },
] as const;

const SECONDS = 10;

/** That ffmpeg knows an encoder says nothing about the machine: it has to write a picture. */
async function works(encoder: (typeof ENCODERS)[number]) {
  const device = 'device' in encoder ? encoder.device : [];
  const filter = 'filter' in encoder ? ['-vf', encoder.filter] : [];
  const picture = ['-f', 'lavfi', '-i', 'color=black:s=256x256:d=0.1', '-frames:v', '1'];
  const args = ['-v', 'error', '-nostdin', ...device, ...picture, ...filter, '-c:v', encoder.id, '-f', 'null', '-'];
  try {
    await runTool('ffmpeg', args, { signal: AbortSignal.timeout(SECONDS * 1000) });
    return true;
  } catch {
    return false;
  }
}

let tried: { path: string | undefined; names: Promise<string[]> } | undefined;

/** The encoders of the graphics card that work here, tried once for each ffmpeg. */
export function hardwareEncoders(): Promise<string[]> {
  const path = findTool('ffmpeg')?.path;
  if (tried?.path !== path || !tried) tried = { path, names: path ? tryAll() : Promise.resolve([]) };
  return tried.names;
}

async function tryAll() {
  const results = await Promise.all(ENCODERS.map(works));
  return ENCODERS.filter((_, i) => results[i]).map(({ name }) => name);
}

/** Whether the ffmpeg in use was built with an encoder. */
export async function hasEncoder(name: string, signal: AbortSignal): Promise<boolean> {
  const { output } = await runTool('ffmpeg', ['-v', 'error', '-h', `encoder=${name}`], { signal });
  return output.includes(`Encoder ${name}`);
}
