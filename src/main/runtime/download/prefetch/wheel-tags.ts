/** The machine and interpreter that a package must fit. */
export interface WheelHost {
  platform: NodeJS.Platform;
  arch: string;
  /** The 11 of Python 3.11. */
  pythonMinor: number;
}

/** Of a version or of a request for one, such as "cpython-3.11-windows-x86_64". */
export function pythonMinor(text = ''): number | null {
  const minor = /3\.(\d+)/.exec(text)?.[1];
  return minor === undefined ? null : Number(minor);
}

function machineTag({ platform, arch }: Pick<WheelHost, 'platform' | 'arch'>): RegExp | undefined {
  // Windows on ARM runs the interpreter for x64.
  if (platform === 'win32') return /^win_amd64$/;
  if (platform === 'darwin') return arch === 'arm64' ? /^macosx_\d+_\d+_(?:arm64|universal2)$/ : undefined;
  const machine = { x64: 'x86_64', arm64: 'aarch64' }[arch];
  return platform === 'linux' && machine
    ? new RegExp(`^(?:manylinux(?:_\\d+_\\d+|1|2010|2014)|linux)_${machine}$`)
    : undefined;
}

const platformTagMatches = (tag: string, host: Pick<WheelHost, 'platform' | 'arch'>): boolean =>
  tag === 'any' || (machineTag(host)?.test(tag) ?? false);

/** Whether the package can be installed there, by its file name alone. */
export function wheelMatchesHost(filename: string, host: WheelHost): boolean {
  const parts = filename.replace(/\.whl$/, '').split('-');
  if (parts.length < 5) return false;
  const [pythons, abis, platforms] = parts.slice(-3).map((tags) => tags.split('.')) as [string[], string[], string[]];
  const own = `cp3${host.pythonMinor}`;
  const fitsPython = (tag: string) => {
    if ([own, 'py3', `py3${host.pythonMinor}`].includes(tag)) return true;
    const since = /^cp3(\d+)$/.exec(tag)?.[1];
    return since !== undefined && abis.includes('abi3') && Number(since) <= host.pythonMinor;
  };
  return (
    abis.some((tag) => ['none', 'abi3', own].includes(tag)) &&
    pythons.some(fitsPython) &&
    platforms.some((tag) => platformTagMatches(tag, host))
  );
}
