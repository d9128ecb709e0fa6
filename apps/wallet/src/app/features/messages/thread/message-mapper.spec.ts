import { expect, it } from 'vitest';
import type { EnrichedNotification } from '../enriched-notification';
import { getMedias, messageMapper } from './message-mapper';

it('shows pictures and YouTube videos, these by an address of our own', () => {
  const medias = [
    { url: 'https://brand.example/a.png' },
    { mediaType: 'youtube', url: 'https://youtu.be/abcdefghijk', embedURL: 'javascript:alert(1)' },
    { mediaType: 'youtube', url: 'https://brand.example/no-video' },
    { mediaType: '3dModel', url: 'https://brand.example/a.glb' },
    { mediaType: 'picture' },
  ];

  expect(getMedias(medias)).toEqual([
    { type: 'picture', url: 'https://brand.example/a.png' },
    {
      type: 'youtube',
      url: 'https://www.youtube.com/embed/abcdefghijk',
      preview: 'https://img.youtube.com/vi/abcdefghijk/0.jpg',
    },
  ]);
});

it('a message that is not authentic has no logo, media or links', () => {
  const message = {
    isAuthentic: false,
    smallBrandImage: 'logo.png',
    medias: [{ url: 'a.png' }],
    externalContents: [{ title: 'Pay', url: 'https://forger.example' }],
  } as EnrichedNotification;

  expect(messageMapper(message)).toMatchObject({ brandLogo: '', content: { medias: [], externalContents: [] } });
  const { brandLogo, content } = messageMapper({ ...message, isAuthentic: true });
  expect([brandLogo, content.medias.length, content.externalContents.length]).toEqual(['logo.png', 1, 1]);
});
