import { mkdir, mkdtemp, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readRuntimeSources, type RuntimeSources } from '#main/life/runtime-sources.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { clearCtranslate2ExecutableStack } from '#main/runtime/install/executable-stack.ts';
import { importFailure } from '#main/runtime/install/import-probe.ts';
import { inspectRuntimeInterpreter } from '#main/runtime/install/interpreter.ts';
import { installMarkerState } from '#main/runtime/install/markers.ts';
import { decideMissingRuntime } from '#main/runtime/install/missing-runtime.ts';
import { outdatedSystemLibraryError, parseNativeDiagnosis } from '#main/runtime/install/native-diagnosis.ts';
import { asciiSafePthFiles, asciiSafePthText } from '#main/runtime/install/pth-ascii.ts';
import {
  cpuTorchInstallArgs,
  rocmTorchInstallArgs,
  syncSkipArgs,
  type TorchBuild,
} from '#main/runtime/install/torch-build.ts';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-rules-'));
});
afterAll(() => rm(folder, { recursive: true }));

test('each build of PyTorch leaves out of the lock what it brings itself', () => {
  // One package stands in this lock twice and has to come out once. The indented `nvidia-inner` is
  // a dependency entry, not a package of the lock, and must not be listed; `nvidia-ml-py` is a
  // package but stays in the installation.
  const lock = ['nvidia-cublas-cu12', 'torch', 'nvidia-ml-py', 'nvidia-cublas-cu12', 'nvidia-curand-cu12']
    .map((name) => `[[package]]\nname = "${name}"\nversion = "1"\n    { name = "nvidia-inner" },\n`)
    .join('');
  const skipped = (build: TorchBuild, installed?: string) =>
    syncSkipArgs(build, installed, lock)
      .filter((word) => word !== '--no-install-package')
      .join(' ');
  expect(skipped('default')).toBe('');
  expect(skipped('rocm', 'cpu')).toBe(skipped('cpu', 'default'));
  expect(skipped('cpu', 'default')).toBe('torch torchaudio torchvision nvidia-cublas-cu12 nvidia-curand-cu12');
  // With `--inexact`, uv leaves packages in place that the sync doesn't name. The CPU build gets
  // it when it is already installed, since its own torch would otherwise be removed as surplus.
  expect(skipped('cpu', 'cpu')).toMatch(/^--inexact torch /);
  expect(skipped('windows-rocm')).toBe(
    '--inexact torch torchaudio torchvision ctranslate2 nvidia-cublas-cu12 nvidia-curand-cu12',
  );

  const versions = { torchVersion: '2.10.0', torchaudioVersion: '2.10.0', torchvisionVersion: '0.25.0' };
  const sources = { ...versions, torchCpuIndex: 'https://cpu' } as RuntimeSources;
  const pins = (args: string[]) => args.filter((word) => word.includes('==')).join(' ');
  // The suffix comes from the end of the index address: `/whl/rocm7.1/` gives `+rocm7.1`. An
  // address ending in `simple` names no ROCm version, so the pins below stay bare.
  expect(pins(rocmTorchInstallArgs(sources, 'https://torch/whl/rocm7.1/'))).toBe(
    'torch==2.10.0+rocm7.1 torchaudio==2.10.0+rocm7.1 torchvision==0.25.0+rocm7.1',
  );
  expect(pins(rocmTorchInstallArgs(sources, 'https://mirror/simple'))).toBe(
    'torch==2.10.0 torchaudio==2.10.0 torchvision==0.25.0',
  );
  // Of the two packages to repair, `torchaudio` is named for reinstallation and `sentencepiece` is
  // not: the third word is already the pin of torch.
  expect(cpuTorchInstallArgs(sources, ['torchaudio', 'sentencepiece']).slice(0, 3)).toEqual([
    '--reinstall-package',
    'torchaudio',
    'torch==2.10.0+cpu',
  ]);
});

test('a build that names only some of its sources is refused, and one that names none has none', () => {
  expect(readRuntimeSources(undefined)).toBeUndefined();
  expect(() => readRuntimeSources({ uvInstallers: 'https://uv' })).toThrow(/lack uvInstallerPs1, uvInstallerSh, /);
});

test('the newer of the two marks tells whether an installation was cut off', async () => {
  const project = await mkdtemp(join(folder, 'marks-'));
  // Times are set by hand, so the result doesn't depend on how fast the files are written or how
  // finely the disk keeps time.
  const mark = async (name: string, seconds: number) => {
    await writeFile(join(project, name), '');
    await utimes(join(project, name), seconds, seconds);
  };
  expect(await installMarkerState(project)).toBe('none');
  await mark('.runtime-installing', 1000);
  expect(await installMarkerState(project)).toBe('active');
  // Ready at 999 is older than installing at 1000, so the installation still counts as cut off. On
  // a tie, as in the next step, the ready mark wins.
  await mark('.runtime-ready', 999);
  expect(await installMarkerState(project)).toBe('active');
  await mark('.runtime-ready', 1000);
  expect(await installMarkerState(project)).toBe('none');
  await rm(join(project, '.runtime-ready'));
  // The mark that was out of date is gone for good.
  expect(await installMarkerState(project)).toBe('none');
  // A folder under the mark's name can't be read as a mark, and the answer is then neither yes nor
  // no.
  await mkdir(join(project, '.runtime-installing'));
  expect(await installMarkerState(project)).toBe('unknown');
});

test('paths in another script are written so that every interpreter can read them', async () => {
  const packages = join(folder, 'environment/lib/python3.11/site-packages');
  await mkdir(packages, { recursive: true });
  // The first file is plain ASCII, the second is not valid UTF-8, and the third is UTF-8 with
  // other letters and an extension in capitals. The third alone is rewritten and reported.
  const files = {
    'ascii.pth': Buffer.from('/home/me\r\n'),
    'latin.pth': Buffer.from([0x2f, 0xfc, 0x0a]),
    'utf8.PTH': Buffer.from("# für\n/home/jürg's/π😀 \nimport  os; os.é = 1\n"),
  };
  for (const [name, bytes] of Object.entries(files)) await writeFile(join(packages, name), bytes);
  expect(await asciiSafePthFiles(join(folder, 'environment'))).toEqual([join(packages, 'utf8.PTH')]);
  expect(await readFile(join(packages, 'ascii.pth'))).toEqual(files['ascii.pth']);
  expect((await readFile(join(packages, 'utf8.PTH'), 'utf8')).split('\n')).toEqual([
    "import os, sys; p = os.path.abspath(os.path.join(sitedir, '/home/j\\xfcrg\\'s/\\u03c0\\U0001f600')); " +
      'os.path.exists(p) and p not in sys.path and sys.path.append(p)',
    "import builtins; builtins.exec('import  os; os.\\xe9 = 1')",
    '',
  ]);
  expect(asciiSafePthText('C:\\Nutzer\\ü')).toContain("'C:\\\\Nutzer\\\\\\xfc'");
});

test('a crash is blamed on an old system library only when there is one', () => {
  // The last import announced is the one that was under way at the crash, here torchaudio; its
  // Windows line ending must not become part of the name.
  const stdout = 'ONDRELLE_IMPORT=torch\nONDRELLE_IMPORT=torchaudio\r\nLoading weights\n';
  const crash = Object.assign(new Error('Runtime setup exited with code 3221225477'), { code: 3221225477, stdout });
  const diagnosis = (version: string) =>
    parseNativeDiagnosis(
      `noise\nONDRELLE_NATIVE_DIAGNOSTIC={"missing_system_libraries": ["a.dll", 1], "msvcp140": {"path": "C:\\\\m.dll", "version": "${version}"}}`,
    )!;
  // The report is found behind a line of noise, and the entry 1, which is not a string, is
  // dropped.
  expect(diagnosis('14.40.1.2').missingSystemLibraries).toEqual(['a.dll']);
  expect(outdatedSystemLibraryError(crash, diagnosis('14.38.33135.0'))).toMatchObject({
    code: 'OUTDATED_SYSTEM_LIBRARY',
    message: expect.stringMatching(/^Importing "torchaudio" crashed .*m\.dll is version 14\.38\.33135\.0; 14\.40 or/),
  });
  // From 14.40 on the library is new enough, and a version that can't be read is no proof of an
  // old one.
  for (const version of ['14.40.1.2', '15.0.0.0', 'x'])
    expect(outdatedSystemLibraryError(crash, diagnosis(version))).toBeUndefined();
  // Exit code 1 is an ordinary failure, so the old library is not blamed for it.
  expect(outdatedSystemLibraryError({ code: 1, stdout }, diagnosis('14.38.1.1'))).toBeUndefined();
  expect(importFailure(crash)).toMatchObject({
    message: 'Runtime setup exited with code 3221225477; the import check stopped while importing "torchaudio"',
    code: 3221225477,
  });
  // A report that was cut off counts as no report instead of throwing.
  expect(parseNativeDiagnosis('ONDRELLE_NATIVE_DIAGNOSTIC={')).toBeUndefined();
});

test('of an environment only what does not load is installed again', async () => {
  const project = join(folder, 'inspected');
  await mkdir(join(project, '.venv/bin'), { recursive: true });
  // An empty file will do, because `run` below answers for the interpreter.
  await writeFile(join(project, '.venv/bin/python'), '');
  const host: RuntimeHost = { platform: 'linux', arch: 'x64', env: {}, home: '' };
  /** `broken` is a pattern for what fails. */
  const inspect = (broken: RegExp, output = '') =>
    inspectRuntimeInterpreter({
      host,
      project,
      build: 'cpu',
      signal: new AbortController().signal,
      // The second argument is the Python code to be run. It fails when the pattern fits it, so a
      // test picks the failing checks by words in their code.
      run: (_, [, code]) => (broken.test(code!) ? Promise.reject(new Error('exit 1')) : Promise.resolve(output)),
    });
  expect(await inspect(/version_info/)).toMatchObject({ existingPython: false });
  expect(await inspect(/nothing/)).toMatchObject({ existingPython: true, whole: true, repairPackages: [] });
  // When the overall check fails but the single imports succeed, the environment is not whole, yet
  // there is no package to blame.
  expect(await inspect(/importlib/)).toMatchObject({ existingPython: true, whole: false, repairPackages: [] });
  expect(await inspect(/importlib|import torch|import sentencepiece/)).toMatchObject({
    repairPackages: ['torch', 'torchaudio', 'torchvision', 'sentencepiece'],
  });
  const missing = 'ONDRELLE_NATIVE_DIAGNOSTIC={"missing_system_libraries": ["vcomp140.dll"]}';
  // Torch fails here as well, but a library of the system is missing, which reinstalling packages
  // would not bring back; the list of repairs therefore stays empty.
  expect(await inspect(/importlib|import torch/, missing)).toMatchObject({
    repairPackages: [],
    missingSystemLibraries: ['vcomp140.dll'],
  });
});

test('only a runtime that worked before is repaired unasked, and once', () => {
  const facts = {
    previouslyInstalled: true,
    wasReady: true,
    repairAttempted: false,
    unsupported: false,
    rocmNotYetInstalled: false,
  };
  expect(decideMissingRuntime({ ...facts, previouslyInstalled: false })).toBe('wizard');
  expect(decideMissingRuntime({ ...facts, rocmNotYetInstalled: true })).toBe('wizard');
  expect(decideMissingRuntime(facts)).toBe('repair');
  expect(decideMissingRuntime({ ...facts, repairAttempted: true })).toBe('repair_failed');
  // After an attempted repair, `wasReady` decides: a runtime that was never ready leads to the
  // wizard and is not reported as a failed repair.
  expect(decideMissingRuntime({ ...facts, repairAttempted: true, wasReady: false })).toBe('wizard');
});

test("the transcription library's wish for an executable stack is taken back, and nothing else", async () => {
  const libraries = join(folder, 'ctranslate2.libs');
  await mkdir(libraries);
  // A minimal 64-bit ELF file: the table of program headers starts at byte 64 and has 2 entries of
  // 56 bytes, so the second begins at 120. The first is a loadable segment, the second describes
  // the stack, and both have the flags 7, for read, write and execute.
  const library = Buffer.alloc(200);
  library.set([0x7f, 0x45, 0x4c, 0x46, 2, 1]);
  library.writeBigUInt64LE(64n, 32);
  library.writeUInt16LE(56, 54);
  library.writeUInt16LE(2, 56);
  library.writeUInt32LE(1, 64);
  library.writeUInt32LE(7, 68);
  library.writeUInt32LE(0x6474e551, 120);
  library.writeUInt32LE(7, 124);
  const path = join(libraries, 'libctranslate2-1.so.4');
  await writeFile(path, library);
  // A file with a fitting name that isn't ELF must be passed over, so the count below is 1 and not
  // 2.
  await writeFile(join(libraries, 'libctranslate2.so'), 'a link made text');
  expect(await clearCtranslate2ExecutableStack(folder, 'linux')).toBe(1);
  // Without the execute bit, 7 becomes 6. Comparing the whole file shows that the flags of the
  // first segment, also 7, were left alone.
  library.writeUInt32LE(6, 124);
  expect((await readFile(path)).equals(library)).toBe(true);
  expect(await clearCtranslate2ExecutableStack(folder, 'linux')).toBe(0);
});
