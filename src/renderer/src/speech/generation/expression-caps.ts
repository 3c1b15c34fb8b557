import type { EngineBackend } from '#page/lib/engines/engines.ts';
import { TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';

export interface ExpressionCaps {
  /** Emotion by degree, by a written direction for the whole take, or not at all. */
  emotion: 'graded' | 'direction' | 'none';
  /** Reactions in the script that the engine makes sounds of; it reads all others aloud. */
  tags: readonly string[];
}

/** Engines of older backends say only whether they take emotion. */
export function expressionCaps(engine: EngineBackend | null | undefined): ExpressionCaps {
  return (
    (engine?.expression_caps as ExpressionCaps | undefined) ?? {
      emotion: engine?.supports_emotion ? 'graded' : 'none',
      tags: [...TAGS],
    }
  );
}

/** The engine's name inside a sentence; empty when it has none. */
export function engineShortName(engine: EngineBackend | null | undefined): string {
  const name = engine?.display_name || engine?.id || '';
  const [, short = name, details = ''] = /^([^(]*?)\s*\((.*)\)\s*$/s.exec(name) ?? [];
  if (short !== PRODUCT_NAME) return short || name;
  // The built-in engine bears the product's name; what people know it by is the model.
  const model = details.split(',')[0]!.split('/').at(-1)!.trim();
  return model || PRODUCT_NAME;
}
