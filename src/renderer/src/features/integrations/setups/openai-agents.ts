/*
 * Writes a Python script that builds a voice pipeline with the OpenAI Agents SDK, with the backend
 * for hearing and speaking. The script uses two clients: one for the backend, and one for a
 * language model that the user names through environment variables. The setup decides from the
 * address which key expression and which hint go with it.
 */
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { API_KEY_ENV, backendEndpoint, remoteAuth } from './address.ts';
import type { IntegrationSetup } from './setup.ts';

/**
 * Carries its own double quotes because it is pasted into the script as Python source.
 */
const NO_KEY = '"not-needed-locally"';

/**
 * The base becomes a quoted string here, but key goes in as it is and must already be a Python
 * expression. os is imported in any case, for the language model's settings: its address and model
 * raise a KeyError when unset, while its key falls back to the filler.
 */
const script = (base: string, key: string) => `# pip install "openai-agents[voice]"
import os

from agents import Agent, OpenAIChatCompletionsModel, set_tracing_disabled
from agents.voice import (
    OpenAIVoiceModelProvider,
    SingleAgentVoiceWorkflow,
    STTModelSettings,
    TTSModelSettings,
    VoicePipeline,
    VoicePipelineConfig,
)
from openai import AsyncOpenAI

# Traces stay on this machine.
set_tracing_disabled(True)

ondrelle = AsyncOpenAI(base_url=${JSON.stringify(base)}, api_key=${key})

# The agent's language model is yours to choose: any OpenAI-compatible server,
# such as Ollama, LM Studio, llama.cpp or vLLM. Nothing falls back to a hosted one.
llm = AsyncOpenAI(
    base_url=os.environ["AGENT_LLM_BASE_URL"],  # Ollama: http://localhost:11434/v1
    api_key=os.environ.get("AGENT_LLM_API_KEY", ${NO_KEY}),
)

agent = Agent(
    name="Assistant",
    instructions="Be brief.",
    model=OpenAIChatCompletionsModel(model=os.environ["AGENT_LLM_MODEL"], openai_client=llm),
)

pipeline = VoicePipeline(
    workflow=SingleAgentVoiceWorkflow(agent),
    stt_model="gpt-4o-transcribe",  # Ondrelle's active speech recognition
    tts_model="gpt-4o-mini-tts",  # Ondrelle's active voice engine
    config=VoicePipelineConfig(
        model_provider=OpenAIVoiceModelProvider(openai_client=ondrelle),
        stt_settings=STTModelSettings(language="en"),  # leave it out to detect the language
        tts_settings=TTSModelSettings(voice="alloy"),  # or the id of a saved voice
    ),
)
`;

export const openaiAgents = (): IntegrationSetup => ({
  capabilities: ['speechApi', 'transcriptionApi', 'localLlm'],
  tagline: 'integrationCatalog.tagline.openaiAgents',
  docs: guideUrl('agenticVoice', 'openai-agents-sdk'),
  recipes(baseUrl, t) {
    const base = backendEndpoint(baseUrl, '/v1');
    if (!base) return null;
    // Only bearer reads the key from the environment. Local and insecure addresses both get the
    // filler, and an insecure one also changes the hint to say why.
    const auth = remoteAuth(base);
    return [
      {
        id: 'script',
        transcribes: true,
        title: t('integrationCatalog.block.openaiPython'),
        hint: t(auth === 'insecure' ? 'integrationCatalog.apiInsecureHint' : 'integrationCatalog.openaiAgentsHint'),
        text: script(base, auth === 'bearer' ? `os.environ.get("${API_KEY_ENV}", ${NO_KEY})` : NO_KEY),
      },
    ];
  },
});
