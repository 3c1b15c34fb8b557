/*
 * Finds out, through the runtime's own interpreter, which Visual C++ libraries Windows can load,
 * and turns the findings into errors for faults that no Python package can mend.
 * diagnoseNativeRuntime runs an inline script that prints one marked JSON line, and
 * parseNativeDiagnosis reads that line back. The two error builders run nothing themselves: one
 * names libraries that failed to load, the other blames an old msvcp140.dll, and only when the
 * failure was an access violation.
 */
import * as v from 'valibot';
import { runtimePython } from '#main/backend/runtime-layout.ts';
import type { Runner, RunError } from '#main/runtime/runner.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import { ifSound, soundEntries } from '#shared/utils/stored.ts';
import { lastImportAttempted } from './import-probe.ts';
import { probeAnswer } from './probe-answer.ts';

/** System libraries of Windows that the native packages need, and no package brings. */
export interface NativeDiagnosis {
  missingSystemLibraries: string[];
  msvcp140?: { path: string; version: string } | undefined;
}

/**
 * Marks the answer among whatever else is printed. The script and the parser share it, and the
 * JSON behind it has to stay on one line, because probeAnswer reads a single line.
 */
const PREFIX = 'ONDRELLE_NATIVE_DIAGNOSTIC=';
/**
 * JSON.stringify puts this list into the script, where a JSON array of strings is also a valid
 * Python list.
 */
const WINDOWS_TORCH_SYSTEM_LIBRARIES = ['msvcp140.dll', 'vcruntime140.dll', 'vcruntime140_1.dll', 'vcomp140.dll'];
const MIN_MSVCP140_VERSION = '14.40';
/** An access violation, as an unsigned and as a signed number. */
const ACCESS_VIOLATION_EXIT_CODES: unknown[] = [3221225477, -1073741819];

/** Run by the runtime's own interpreter, which looks for libraries where the backend will. */
const RUNTIME_NATIVE_DIAGNOSTIC_PROBE = `
import json, sys
missing, msvcp140 = [], None
if sys.platform == "win32":
    import ctypes
    from ctypes import wintypes
    for name in ${JSON.stringify(WINDOWS_TORCH_SYSTEM_LIBRARIES)}:
        try:
            ctypes.WinDLL(name)
        except OSError:
            missing.append(name)
    try:
        kernel = ctypes.WinDLL("kernel32", use_last_error=True)
        kernel.GetModuleHandleW.restype = wintypes.HMODULE
        kernel.GetModuleHandleW.argtypes = [wintypes.LPCWSTR]
        kernel.GetModuleFileNameW.argtypes = [wintypes.HMODULE, wintypes.LPWSTR, wintypes.DWORD]
        path = ctypes.create_unicode_buffer(32768)
        if kernel.GetModuleFileNameW(kernel.GetModuleHandleW("msvcp140.dll"), path, len(path)):
            versions = ctypes.WinDLL("version")
            size = versions.GetFileVersionInfoSizeW(path, None)
            data = ctypes.create_string_buffer(size)
            info, length = ctypes.c_void_p(), wintypes.UINT()
            if (
                size
                and versions.GetFileVersionInfoW(path, 0, size, data)
                and versions.VerQueryValueW(data, "\\\\", ctypes.byref(info), ctypes.byref(length))
            ):
                most, least = ctypes.cast(info, ctypes.POINTER(wintypes.DWORD))[2:4]
                parts = (most >> 16, most & 0xFFFF, least >> 16, least & 0xFFFF)
                msvcp140 = {"path": path.value, "version": ".".join(map(str, parts))}
    except Exception:
        pass
print("${PREFIX}" + json.dumps({"missing_system_libraries": missing, "msvcp140": msvcp140}), flush=True)
`;

/** A diagnosis that can't run proves nothing: it then names no library. */
export async function diagnoseNativeRuntime(
  project: string,
  platform: NodeJS.Platform,
  run: Runner,
): Promise<NativeDiagnosis> {
  const python = runtimePython(project, platform);
  const question = ['-c', RUNTIME_NATIVE_DIAGNOSTIC_PROBE];
  // A failed run becomes empty output whatever the cause, so a caller that can be cancelled has to
  // check its own signal afterwards, as inspectRuntimeInterpreter does.
  const output = await run(python, question, project, undefined, { quiet: true }).catch(() => '');
  return parseNativeDiagnosis(output) ?? { missingSystemLibraries: [] };
}

const diagnosis = v.object({
  missing_system_libraries: soundEntries(v.pipe(v.string(), v.nonEmpty())),
  msvcp140: ifSound(v.object({ path: v.string(), version: v.string() })),
});

/**
 * Without an answer of the right form the result is undefined, which diagnoseNativeRuntime turns
 * into an empty list.
 */
export function parseNativeDiagnosis(output: string): NativeDiagnosis | undefined {
  const found = probeAnswer(output, PREFIX, diagnosis);
  return found && { missingSystemLibraries: found.missing_system_libraries, msvcp140: found.msvcp140 };
}

export const missingSystemLibraryError = (libraries: readonly string[]): Error =>
  Object.assign(
    new Error(
      `This Windows system is missing ${libraries.join(', ')}, which the PyTorch audio extension links against. ` +
        'Install the Microsoft Visual C++ 2015-2022 Redistributable (x64) and restart Ondrelle; reinstalling the ' +
        'Python packages cannot supply a system library.',
    ),
    { code: 'MISSING_SYSTEM_LIBRARY', missingSystemLibraries: [...libraries] },
  );

/**
 * Compares major and minor only: 14.29.30133.0 is outdated because 29 is below 40, while 14.40 and
 * 15.0 are not. A part that isn't plain digits becomes NaN, every such comparison with NaN is
 * false, and the version then counts as recent enough.
 */
function msvcp140Outdated(version: string): boolean {
  const [major, minor] = version.split('.').map((part) => (/^\d+$/.test(part) ? Number(part) : NaN));
  const [leastMajor, leastMinor] = MIN_MSVCP140_VERSION.split('.').map(Number);
  return major! < leastMajor! || (major === leastMajor && minor! < leastMinor!);
}

/** Newer packages crash on an old Visual C++ runtime instead of saying so. */
export function outdatedSystemLibraryError(failure: unknown, { msvcp140 }: NativeDiagnosis): Error | undefined {
  const { code, stdout } = failure as RunError;
  // All three must hold, so a crash isn't blamed on a library whose version is unknown or new
  // enough.
  if (!ACCESS_VIOLATION_EXIT_CODES.includes(code) || !msvcp140 || !msvcp140Outdated(msvcp140.version)) return undefined;
  // An access violation raises no Python exception, so the module is taken from what was printed
  // before the crash.
  const module = lastImportAttempted(stdout);
  const message =
    `${module === undefined ? 'A native import' : `Importing "${module}"`} crashed because this Windows system's ` +
    `Visual C++ runtime is outdated (${scrubText(msvcp140.path)} is version ${msvcp140.version}; ` +
    `${MIN_MSVCP140_VERSION} or newer is needed). Install the latest Microsoft Visual C++ Redistributable (x64) and ` +
    'press Retry; reinstalling the Python packages cannot update a system library.';
  return Object.assign(new Error(message), { code: 'OUTDATED_SYSTEM_LIBRARY', stdout });
}
