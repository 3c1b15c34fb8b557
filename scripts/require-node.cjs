// Loaded ahead of every other script: an old Node.js cannot even read those, and would show a syntax error.
const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  const asRoot = process.getuid && process.getuid() !== 0 ? 'sudo ' : '';
  console.error(`Ondrelle needs Node.js 20.19 or newer, and this is ${process.versions.node}.
Put a newer one beside it with: ${asRoot}npm install --global node@22`);
  process.exit(1);
}
