import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';

/*
 * Imports point one way: pages → components → providers → packages, and a few doors are the only way out of the app.
 * `import()` is not looked at, so that a guard or service may load a page when it opens it.
 */
const pages = {
  regex: '(^|/)pages/',
  message: 'Nothing below the pages imports one: load it by import() when it opens.',
};
const components = {
  regex: '(^|/)components/',
  message: 'Services and guards import no component: load it by import() when it opens.',
};
const plugins = {
  regex: '^(@capacitor|@capacitor-community|@capgo|@aparajita)/|^capacitor-',
  message: "Ask an injectable of app/native/: it also knows the browser's answer.",
};
const outsideWorld = {
  regex: '^@zerlin/(sandbox|e2e)|(^|/)(sandbox|e2e)/',
  message: 'Only tests and commands know the sandbox.',
};
const wallet = { regex: '^wallet(/|$)|(^|/)apps/wallet/', message: 'A package knows nothing of the wallet.' };

// Its index is one piece: whoever imports it brings every part that any page uses into the first screen.
const ionicIndex = {
  regex: '^@ionic/angular$',
  allowTypeImports: true,
  message: "Import each part by an entry of its own, like '@ionic/angular/ion-button'.",
};

const componentIndex = {
  regex: '^@zerlinprivate/wallet-shared-components$',
  allowTypeImports: true,
  message: "It brings every component into the first screen: loader, toasts and the like come from its entry 'frame'.",
};

const importsWithout = (...patterns) => ({
  'no-restricted-imports': ['error', { patterns: [ionicIndex, ...patterns] }],
});

// A selector's pattern can't hold a slash, so that is written as \u002F.
const hostName = String.raw`/^(https?|wss?):\u002F\u002F[^\u002F$]|^[\w-]+(\.[\w-]+)*\.(app|ch|com|dev|eu|io|net|org|localhost)(:\d+)?(\u002F|$)/i`;

const hostMessage = 'Host names stand in packages/deployment.';

export default defineConfig(
  globalIgnores(['**/dist', '**/dist-web', '**/.angular', '**/.cache', 'apps/wallet/{android,ios}']),
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.strict, tseslint.configs.stylistic],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@typescript-eslint/await-thenable': 'error',
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      '@typescript-eslint/no-non-null-assertion': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/only-throw-error': 'error',
      '@typescript-eslint/switch-exhaustiveness-check': 'error',
      // A module of the framework is a class without members.
      '@typescript-eslint/no-extraneous-class': ['error', { allowWithDecorator: true }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
    },
  },

  {
    files: ['apps/wallet/src/**/*.ts', 'packages/wallet-shared-components/src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-class-suffix': [
        'error',
        { suffixes: ['Component', 'Page', 'Modal', 'Popover', 'Mnemonic'] },
      ],
      '@angular-eslint/prefer-standalone': 'off', // the root component is declared by its module
    },
  },
  { files: ['apps/wallet/src/**/*.ts'], rules: importsWithout(plugins, outsideWorld) },
  { files: ['apps/wallet/src/app/native/**/*.ts'], rules: importsWithout(pages, components, outsideWorld) },
  {
    files: ['apps/wallet/src/app/{components,directives}/**/*.ts'],
    rules: importsWithout(pages, plugins, outsideWorld),
  },
  {
    files: [
      'apps/wallet/src/app/{providers,guards,helpers,types}/**/*.ts',
      'apps/wallet/src/{config,environments}/**/*.ts',
    ],
    rules: importsWithout(componentIndex, pages, components, plugins, outsideWorld),
  },
  { files: ['packages/**/*.ts'], rules: importsWithout(wallet, plugins, outsideWorld) },
  { files: ['**/*.spec.ts', 'packages/*/{bench,test}/**/*.ts'], rules: { 'no-restricted-imports': 'off' } },

  {
    files: ['apps/wallet/src/**/*.ts', 'packages/**/*.ts'],
    ignores: ['packages/deployment/**', '**/*.spec.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        ...[`Literal[value=${hostName}]`, `TemplateElement[value.raw=${hostName}]`].map((selector) => ({
          selector,
          message: hostMessage,
        })),
      ],
    },
  },

  {
    files: ['**/*.html'],
    ignores: ['**/index.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      'no-restricted-syntax': [
        'error',
        { selector: `TextAttribute[name!=/xmlns/][value=${hostName}]`, message: hostMessage },
      ],
    },
  },
);
