export * from './client';
export * from './paint-sheet';
