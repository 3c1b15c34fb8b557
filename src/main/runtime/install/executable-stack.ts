/*
 * Finds the ctranslate2 libraries among the installed packages and takes the executable flag off
 * their stack entry. Each file is read whole, its ELF program headers are walked in memory, and it
 * is written back only if a flag was changed. A second run therefore changes nothing.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const PT_GNU_STACK = 0x6474e551;
const EXECUTABLE = 1;

/**
 * The transcription engine's library asks for an executable stack, which hardened systems refuse, and doesn't need it.
 * Gives the number of files that were changed.
 */
export async function clearCtranslate2ExecutableStack(
  sitePackages: string,
  platform: NodeJS.Platform,
): Promise<number> {
  if (platform !== 'linux') return 0;
  const folder = join(sitePackages, 'ctranslate2.libs');
  let changed = 0;
  // A missing folder counts as empty, but failing to read or write a library rejects the call.
  for (const name of await readdir(folder).catch(() => [])) {
    if (!/^libctranslate2.*\.so/.test(name)) continue;
    const path = join(folder, name);
    const library = await readFile(path);
    if (!clearExecutableStack(library)) continue;
    await writeFile(path, library);
    changed++;
  }
  return changed;
}

/** Changes the library's bytes in place. */
function clearExecutableStack(library: Buffer): boolean {
  const [wide, little] = [library[4] === 2, library[5] === 1];
  // The length check comes first, since readUInt32BE throws on a buffer that is too short; 64
  // bytes also cover all header fields read below.
  const isElf = library.length >= 64 && library.readUInt32BE(0) === 0x7f454c46;
  if (!isElf || (!wide && library[4] !== 1) || (!little && library[5] !== 2)) return false;
  const read16 = (at: number) => (little ? library.readUInt16LE(at) : library.readUInt16BE(at));
  const read32 = (at: number) => (little ? library.readUInt32LE(at) : library.readUInt32BE(at));
  const read64 = (at: number) => Number(little ? library.readBigUInt64LE(at) : library.readBigUInt64BE(at));

  // The 64-bit and 32-bit headers keep the table's offset, entry size and entry count in different
  // places.
  const table = wide ? read64(32) : read32(28);
  const size = read16(wide ? 54 : 42);
  const count = read16(wide ? 56 : 44);
  let changed = false;
  for (let entry = 0; entry < count; entry++) {
    const at = table + entry * size;
    // Stops at an entry that would reach past the end. At least 32 bytes are asked for, which
    // covers the flags at 24 to 27 in the 32-bit layout.
    if (at + Math.max(size, 32) > library.length) break;
    if (read32(at) !== PT_GNU_STACK) continue;
    const flagsAt = at + (wide ? 4 : 24);
    const flags = read32(flagsAt);
    if (!(flags & EXECUTABLE)) continue;
    // Flags 7 (read, write, execute) become 6. The >>> 0 makes the result unsigned, as bitwise
    // operators give signed numbers and the write refuses negative ones.
    if (little) library.writeUInt32LE((flags & ~EXECUTABLE) >>> 0, flagsAt);
    else library.writeUInt32BE((flags & ~EXECUTABLE) >>> 0, flagsAt);
    changed = true;
  }
  return changed;
}
