import { isUtf8 } from 'node:buffer';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sitePackages } from './site-packages.ts';

/**
 * Interpreters read `.pth` files in the system's own encoding, while uv writes them as UTF-8: a user's name in another
 * script then keeps the interpreter from starting. This makes them plain ASCII of the same meaning, and gives the paths
 * of those that were changed.
 */
export async function asciiSafePthFiles(venv: string): Promise<string[]> {
  const healed: string[] = [];
  for (const folder of await sitePackages(venv)) {
    for (const name of await readdir(folder).catch((): string[] => [])) {
      if (!/\.pth$/i.test(name)) continue;
      const path = join(folder, name);
      const bytes = await readFile(path).catch(() => Buffer.alloc(0));
      if (bytes.every((byte) => byte < 128) || !isUtf8(bytes)) continue;
      await writeFile(path, asciiSafePthText(bytes.toString('utf8')));
      healed.push(path);
    }
  }
  return healed;
}

const isAscii = (line: string) => !/[^\0-\x7f]/.test(line);

export function asciiSafePthText(text: string): string {
  return text
    .split(/\r?\n/)
    .filter((line) => isAscii(line) || !/^\s*#/.test(line))
    .map((line) => {
      if (isAscii(line)) return line;
      if (/^import[ \t]/.test(line)) return `import builtins; builtins.exec(${pythonLiteral(line)})`;
      const path = `os.path.abspath(os.path.join(sitedir, ${pythonLiteral(line.trimEnd())}))`;
      return `import os, sys; p = ${path}; os.path.exists(p) and p not in sys.path and sys.path.append(p)`;
    })
    .join('\n');
}

function pythonLiteral(text: string): string {
  const escaped = Array.from(text, (character) => {
    const code = character.codePointAt(0)!;
    if (character === '\\' || character === "'") return `\\${character}`;
    if (code >= 32 && code <= 126) return character;
    const hex = code.toString(16);
    if (code <= 0xff) return `\\x${hex.padStart(2, '0')}`;
    return code <= 0xffff ? `\\u${hex.padStart(4, '0')}` : `\\U${hex.padStart(8, '0')}`;
  });
  return `'${escaped.join('')}'`;
}
