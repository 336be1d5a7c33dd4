/** What the build supplies: see vite.config.ts. */

declare module 'virtual:third-party-licences' {
  export interface Component {
    name: string;
    version: string;
    /** The identifier that its package declares. */
    licence: string;
    /** Empty when the package carries no licence file. */
    text: string;
  }

  export const components: readonly Component[];
}
