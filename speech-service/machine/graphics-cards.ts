/*
 * Finds graphics cards by reading system files on Linux, first those of the NVIDIA driver, then
 * the general list of cards. A folder or file that can't be read counts as empty, so a missing
 * driver shortens the result instead of failing.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { cpus } from 'node:os';
import { join } from 'node:path';
import { GIB } from '#shared/utils/sizes.ts';

export interface GraphicsCard {
  name: string;
  vram_gb?: number;
}

const CARDS = '/sys/class/drm';
const NVIDIA_CARDS = '/proc/driver/nvidia/gpus';
/** Others are those of virtual machines, which only draw. */
const MAKERS: Record<string, string> = { '0x10de': 'NVIDIA', '0x1002': 'AMD', '0x8086': 'Intel' };

/** The graphics cards of this machine; undefined where it can't be told without another program. */
export function findGraphicsCards(): GraphicsCard[] | undefined {
  if (process.platform === 'darwin' && process.arch === 'arm64') return [{ name: cpus()[0]?.model ?? 'Apple' }];
  if (process.platform !== 'linux') return undefined;
  const named = list(NVIDIA_CARDS).flatMap((card) => {
    const name = /^Model:\s*(.+)$/m.exec(read(join(NVIDIA_CARDS, card, 'information')))?.[1];
    return name ? [{ name }] : [];
  });
  // The pattern leaves out connectors such as "card0-HDMI-A-1", which lie in the same folder.
  const others = list(CARDS)
    .filter((card) => /^card\d+$/.test(card))
    .flatMap((card): GraphicsCard[] => {
      const device = join(CARDS, card, 'device');
      const maker = MAKERS[read(join(device, 'vendor'))];
      // Cards that the NVIDIA driver has named would otherwise appear twice.
      if (!maker || (maker === 'NVIDIA' && named.length > 0)) return [];
      // A missing file reads as an empty string, which becomes 0 and leaves the memory undefined.
      const memory = Number(read(join(device, 'mem_info_vram_total')));
      const name = read(join(device, 'product_name')) || maker;
      return [{ name, vram_gb: memory > 0 ? Math.round((memory / GIB) * 10) / 10 : undefined }];
    });
  return [...named, ...others];
}

function list(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/**
 * Trimming matters: with its line break, a vendor number would match no key in MAKERS.
 */
function read(path: string): string {
  try {
    return readFileSync(path, 'utf8').trim();
  } catch {
    return '';
  }
}
