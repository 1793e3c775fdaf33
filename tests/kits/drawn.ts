import { type TransformOptions, transformAsync } from "@babel/core";

/** The files that the build's compiler changes: those with components or hooks. */
export const isDrawn = (path: string, code: string): boolean =>
  /(?<!\.test|\.d)\.tsx?$/.test(path) && (path.endsWith("x") || /\buse[A-Z]\w*\(/.test(code));

/** A file as the build's compiler leaves it; with `logger`, which is told of each component. */
export const compileDrawn = (path: string, code: string, logger?: object, options?: TransformOptions) =>
  transformAsync(code, {
    filename: path,
    babelrc: false,
    configFile: false,
    parserOpts: { plugins: ["typescript", "jsx"] },
    plugins: [["babel-plugin-react-compiler", { panicThreshold: "none", logger }]],
    ...options,
  });
