import { useState } from 'react';

/** The text fields of the lines that are drawn. */
export interface LineFields {
  register: (id: string, field: HTMLTextAreaElement | null) => void;
  get: (id: string) => HTMLTextAreaElement | undefined;
  /** Puts the caret into a line, as soon as the story shows what was changed just now. */
  focus: (id: string, caret: number) => void;
}

function createLineFields(): LineFields {
  const fields = new Map<string, HTMLTextAreaElement>();
  let awaited: { id: string; caret: number } | undefined;
  function enter(field: HTMLTextAreaElement, caret: number) {
    field.focus();
    field.setSelectionRange(caret, caret);
  }
  return {
    register(id, field) {
      if (!field) {
        fields.delete(id);
        return;
      }
      fields.set(id, field);
      if (awaited?.id !== id) return;
      enter(field, awaited.caret);
      awaited = undefined;
    },
    get: (id) => fields.get(id),
    focus(id, caret) {
      queueMicrotask(() => {
        const field = fields.get(id);
        awaited = field ? undefined : { id, caret };
        if (field) enter(field, caret);
      });
    },
  };
}

export const useLineFields = (): LineFields => useState(createLineFields)[0];
