export { autoProfileId } from '#shared/utils/auto-profile-id.ts';
