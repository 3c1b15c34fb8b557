/**
 * Describes the tools that work with the app and how to connect them. block, capability, category
 * and tagline are separate groups that reuse names: workflow is "n8n workflow" as a block but
 * "Workflow template" as a capability, so a lookup needs the full path. The key hints depend on
 * where the backend runs: tools on the same computer need none, another computer needs the key
 * over https, and Docker needs it for every request. Variable names, flags, image tags and
 * KESTRANE_API_KEY are literal and must stay untranslated, or copied setups stop working.
 */
export default {
  apiBearerHint:
    'The backend is on another computer. Set KESTRANE_API_KEY to its key where you start the tool, such as in your shell: it is read from there and never stands here.',
  apiHint: 'Ondrelle understands the same requests as OpenAI’s speech services. Tools on this computer need no key.',
  apiInsecureHint:
    'On another computer, keys are safe only over https://. Put the backend behind it first, for example with Tailscale Serve.',
  block: {
    baseUrl: 'Address',
    clientConfig: 'Configuration',
    dockerCompose: 'Docker Compose',
    dockerRun: 'Run the container',
    dockerRunPowerShell: 'Run the container in Windows PowerShell',
    openaiPython: 'Python with the OpenAI SDK',
    speechCurl: 'Text to speech with curl',
    stdio: 'stdio',
    streamableHttp: 'Streamable HTTP',
    transcriptionCurl: 'Speech to text with curl',
    workflow: 'n8n workflow',
  },
  capabilitiesTitle: 'What it can do',
  capability: {
    localLlm: 'Local language model',
    mcp: 'MCP server',
    phoneCalls: 'Phone calls',
    selfHost: 'Runs on your own server',
    speechApi: 'Text to speech (API)',
    transcriptionApi: 'Speech to text (API)',
    workflow: 'Workflow template',
  },
  category: {
    agents: 'Agents',
    all: 'All',
    automation: 'Automation',
    comms: 'Calls and voice agents',
    data: 'AI and data',
    developer: 'Developer tools',
    mcp: 'MCP',
    other: 'Integration',
    productivity: 'Productivity',
  },
  categoryFilter: 'Filter by category',
  dockerGpuHint:
    'NVIDIA: add --gpus all. AMD: use :stable-rocm, and add /dev/kfd and /dev/dri. See the Docker guide for details.',
  dockerHint:
    ':stable is the latest release, :latest a preview that changes all the time. Keep the key that is generated: in Docker, every request needs it.',
  mcpHttpHint:
    'Any tool that speaks Streamable HTTP can use this address. Send the header {{header}} to give the tool a voice of its own.',
  mcpStdioHint:
    'For tools that only know stdio. Run the program that comes with the source code, and put the folder of your copy in place of /path/to/Ondrelle.',
  n8nHint:
    'Import this workflow into n8n, edit the request and run it. Keep Ondrelle open. n8n in Docker or on another computer needs an address that it can reach.',
  n8nKeyHint:
    'The backend is on another computer and wants its key: choose Bearer Auth in the request, and enter the key there.',
  openaiAgentsHint:
    'Point the voice pipeline of the OpenAI Agents SDK at Ondrelle, and keep Ondrelle open. Set AGENT_LLM_BASE_URL and AGENT_LLM_MODEL for the language model, and KESTRANE_API_KEY if the backend is on another computer.',
  railLabel: 'State and details',
  setupHint: 'Add this to {{file}}. Keep Ondrelle running.',
  setupTitle: 'Set up {{name}}',
  setupUnavailable: 'There is no setup for the current backend address. Check it under Settings → Sharing.',
  tagline: {
    api: 'Lets your own code speak and transcribe',
    container: 'Runs Ondrelle on a server of your own',
    mcp: 'Connects any MCP tool to Ondrelle’s speech',
    mcpClient: 'Lets this assistant speak and transcribe with your voices',
    n8n: 'Makes speech in n8n, with a ready workflow',
    openaiAgents: 'Gives an OpenAI agent ears and a voice on your own computer',
    twilio: 'Makes and answers phone calls in your own voice',
  },
  title: 'Integrations',
  voiceBindings: 'Give each tool its own voice',
  websiteTitle: 'Website',
  worksWith: 'Works with Ondrelle',
} as const;
