export * from './budget';
export * from './lru-cache';
export * from './secure-zero';
export * from './tile-grid';
