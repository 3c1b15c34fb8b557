/*
 * Gives each step kind its icon; as the record is keyed by `StepKind`, a new kind without an icon
 * fails the type check.
 */
import {
  ArrowLeftRight,
  AudioLines,
  Bot,
  Flag,
  Languages,
  MessageSquare,
  Mic,
  PhoneCall,
  Play,
  Split,
  WandSparkles,
  type LucideIcon,
} from 'lucide-react';
import type { StepKind } from './workflow.ts';

export const STEP_ICONS: Readonly<Record<StepKind, LucideIcon>> = {
  start: Play,
  agent: Bot,
  speak: MessageSquare,
  condition: Split,
  call: PhoneCall,
  normalize: WandSparkles,
  audio: AudioLines,
  transcribe: Mic,
  translate: Languages,
  convert: ArrowLeftRight,
  end: Flag,
};
