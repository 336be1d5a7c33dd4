import { CMP } from '#features/compare';

/** The page that Compare shows. */
export const activePage = (): number => CMP.cur?.n || CMP.n || 1;
