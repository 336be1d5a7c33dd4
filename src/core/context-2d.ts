/** A drawing context that is handed in: of a canvas on the page or an offscreen one. */
export type Context2D = Omit<OffscreenCanvasRenderingContext2D, 'canvas'>;
