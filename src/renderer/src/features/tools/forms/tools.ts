import { Activity, Sparkles, Target } from 'lucide-react';

/** The tools that ask the backend one thing and show its answer. */
export const tools = [
  {
    id: 'direction',
    label: 'tools.directorial_ai',
    description: 'tools.directorial_desc',
    action: 'tools.parse',
    icon: Sparkles,
  },
  {
    id: 'rate-fit',
    label: 'tools.speech_rate_fit',
    description: 'tools.speech_rate_desc',
    action: 'tools.fit',
    icon: Target,
  },
  {
    id: 'probe',
    label: 'tools.probe_file',
    description: 'tools.probe_desc',
    action: 'tools.probe',
    icon: Activity,
  },
] as const;

export type Tool = (typeof tools)[number];
