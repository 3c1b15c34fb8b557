import type { Dub } from '../../dubbing/dubs.ts';
import type { Service } from '../../service.ts';

interface DubCall {
  service: Service;
  params: { id: string };
}

/** The dub that a call is about. */
export const dubOf = ({ service: { dubs }, params }: DubCall): Dub => dubs.require(params.id);
