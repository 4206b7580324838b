/** Tests import the style sheets that they need; the bundles hold none. */
declare module "*.css";
