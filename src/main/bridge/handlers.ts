import type { BridgeGroup, BridgeTable, MessageMember, RequestMember } from '#bridge/table.ts';
import type { Caller } from '#shell/port.ts';

type Handler<Member> =
  Member extends RequestMember<infer Args, infer Result>
    ? (caller: Caller, ...args: Args) => Result | Promise<Result>
    : Member extends MessageMember<infer Args>
      ? (caller: Caller, ...args: Args) => void
      : never;

type Answered<Group extends BridgeGroup> = {
  [Name in keyof BridgeTable[Group]]: Handler<BridgeTable[Group][Name]> extends never ? never : Name;
}[keyof BridgeTable[Group]];

/** The host's side of the bridge, group by group. A service hands in the members it answers. */
export type BridgeHandlers = {
  [Group in BridgeGroup]?: { [Name in Answered<Group>]?: Handler<BridgeTable[Group][Name]> };
};
