import {
  IMPORT_ATTEMPT,
  lastImportAttempted,
  RUNTIME_IMPORT_MODULES,
  RUNTIME_IMPORT_PROBE,
} from '#main/runtime/install/import-probe.ts';

const BACKEND = 'ONDRELLE_BACKEND_IMPORT=main';
const AFTER_BACKEND = new RegExp(`^${BACKEND}$([^]*)`, 'm');

/** The imports end at the first module that is missing; what else is can be told without loading anything. */
const MISSING = `
import importlib.util
for name in ${JSON.stringify(RUNTIME_IMPORT_MODULES)}:
    if importlib.util.find_spec(name) is None:
        print("No module named '%s'" % name, file=sys.stderr)
`;

/**
 * The backend loads most of itself only while it starts up, inside one function. These imports are read from its source
 * and done here, without running anything else of that function.
 */
const IMPORTS = `${MISSING}${RUNTIME_IMPORT_PROBE}
import ast
print("${BACKEND}", flush=True)
importlib.import_module("main")
with open(os.path.join("backend", "main.py"), encoding="utf-8") as source:
    tree = ast.parse(source.read())
build = next(
    (node for node in ast.walk(tree)
     if isinstance(node, (ast.FunctionDef, ast.AsyncFunctionDef)) and node.name == "_phase_a_build_inner"),
    None,
)
startup = [
    node for node in (build.body if build else [])
    if isinstance(node, ast.ImportFrom) and node.level == 0 and (node.module or "").startswith(("api.", "services."))
]
print("ONDRELLE_STARTUP_IMPORTS=%d" % len(startup), flush=True)
if not startup:
    sys.exit("startup_imports_not_found")
for node in startup:
    print("${IMPORT_ATTEMPT}" + node.module, flush=True)
    module = importlib.import_module(node.module)
    for name in (alias.name for alias in node.names):
        if name != "*" and not hasattr(module, name):
            print("${IMPORT_ATTEMPT}%s.%s" % (node.module, name), flush=True)
            importlib.import_module("%s.%s" % (node.module, name))
`;

/** Whether an interpreter can run the backend whose sources lie in its working folder, and what it is. */
export const SELECTED_RUNTIME_PROBE = `
import os, sys, sysconfig
sys.path.insert(0, os.path.join(os.getcwd(), "backend"))
venv = sys.prefix != getattr(sys, "base_prefix", sys.prefix)
managed = not venv and os.path.isfile(os.path.join(sysconfig.get_path("stdlib"), "EXTERNALLY-MANAGED"))
print("ONDRELLE_PYTHON=%d.%d.%d" % tuple(sys.version_info[:3]))
print("ONDRELLE_VENV=%d" % venv)
print("ONDRELLE_EXTERNALLY_MANAGED=%d" % managed)
sys.stdout.flush()
if sys.version_info < (3, 11):
    sys.exit("python_version_unsupported")
# An old interpreter could not even read the rest.
exec(${JSON.stringify(IMPORTS)})
`;

/** What the probe's output tells, however far it came. */
export function readProbe(output: string) {
  const marked = (name: string) => output.includes(`ONDRELLE_${name}=1`);
  // Newer interpreters print the line of code that said so, too, in which a sign stands for the name.
  const missing = [...output.matchAll(/No module named (['"])([\w.-]+)\1/g)].map(([, , name]) => name!);
  const afterBackend = AFTER_BACKEND.exec(output)?.[1];
  return {
    version: /^ONDRELLE_PYTHON=(\d+\.\d+(?:\.\d+)?)/m.exec(output)?.[1],
    repairable: marked('VENV') && !marked('EXTERNALLY_MANAGED'),
    missingModules: [...new Set(missing)],
    failedImport:
      afterBackend === undefined ? lastImportAttempted(output) : (lastImportAttempted(afterBackend) ?? 'main'),
  };
}
