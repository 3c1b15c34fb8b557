import { TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import type { EngineBackend, ExpressionCaps } from '#shared/wire/engines.ts';

/** Engines of older backends say only whether they take emotion. */
export function expressionCaps(engine: EngineBackend | null | undefined): ExpressionCaps {
  return engine?.expression_caps ?? { emotion: engine?.supports_emotion ? 'graded' : 'none', tags: [...TAGS] };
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
