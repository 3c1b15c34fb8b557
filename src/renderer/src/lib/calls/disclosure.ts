export { renderDisclosure } from '#shared/utils/call-disclosure.ts';
