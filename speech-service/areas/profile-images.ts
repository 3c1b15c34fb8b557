/*
 * Whatever name is asked for, the reply is an empty list.
 */
import { route } from '../http/route.ts';

export const profileImages = [
  route('GET /profile-images/search', 'Pictures for a name: none, since this service never asks the network', () => ({
    images: [],
  })),
];
