export { DXFParser } from './model/drawing';
export * from './model/entities';
