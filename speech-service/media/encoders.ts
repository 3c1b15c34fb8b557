import { runTool } from './run.ts';
import { findTool } from './tools.ts';

/** How ffmpeg reaches the encoders of graphics cards, and has them write a fine picture. */
interface Encoder {
  id: string;
  name: string;
  quality: string;
  device?: readonly string[];
  filter: string;
}

const ENCODERS: readonly Encoder[] = [
  { id: 'h264_nvenc', name: 'NVENC', quality: '-rc vbr -cq 21 -b:v 0', filter: 'format=yuv420p' },
  { id: 'h264_qsv', name: 'Quick Sync', quality: '-global_quality 21', filter: 'format=nv12' },
  { id: 'h264_amf', name: 'AMF', quality: '-rc cqp -qp_i 21 -qp_p 21', filter: 'format=nv12' },
  { id: 'h264_videotoolbox', name: 'VideoToolbox', quality: '-q:v 65', filter: 'format=yuv420p' },
  {
    id: 'h264_vaapi',
    name: 'VA-API',
    quality: '-qp 21',
    device: ['-vaapi_device', '/dev/dri/renderD128'],
    filter: 'format=nv12,hwupload',
  },
];

const optionsOf = ({ id, quality, device = [] }: Encoder) => [...device, '-c:v', id, ...quality.split(' ')];

const SECONDS = 10;

/** That ffmpeg knows an encoder says nothing about the machine: it has to write a picture. */
async function works(encoder: Encoder) {
  const picture = ['-f', 'lavfi', '-i', 'color=black:s=256x256:d=0.1', '-frames:v', '1', '-vf', encoder.filter];
  const args = ['-v', 'error', '-nostdin', ...picture, ...optionsOf(encoder), '-f', 'null', '-'];
  try {
    await runTool('ffmpeg', args, { signal: AbortSignal.timeout(SECONDS * 1000) });
    return true;
  } catch {
    return false;
  }
}

let tried: { path: string | undefined; working: Promise<Encoder[]> } | undefined;

/** Tried once for each ffmpeg. */
function workingEncoders(): Promise<Encoder[]> {
  const path = findTool('ffmpeg')?.path;
  if (tried?.path !== path || !tried) tried = { path, working: path ? tryAll() : Promise.resolve([]) };
  return tried.working;
}

async function tryAll() {
  const results = await Promise.all(ENCODERS.map(works));
  return ENCODERS.filter((_, i) => results[i]);
}

/** The encoders of the graphics card that work here. */
export const hardwareEncoders = async () => (await workingEncoders()).map(({ name }) => name);

/** What ffmpeg is told for the first of them, and the last filter that it needs; undefined where none works. */
export async function hardwareEncoding() {
  const [encoder] = await workingEncoders();
  return encoder && { options: optionsOf(encoder), filter: encoder.filter };
}

/** Whether the ffmpeg in use was built with an encoder. */
export async function hasEncoder(name: string, signal: AbortSignal): Promise<boolean> {
  const { output } = await runTool('ffmpeg', ['-v', 'error', '-h', `encoder=${name}`], { signal });
  return output.includes(`Encoder ${name}`);
}
