// The time of most shops. In that of Greenwich nothing would fail that takes one for the other.
process.env.TZ = 'America/Mexico_City'

const transpiled = [
  '(jest-)?react-native',
  '@react-native(-community)?',
  'expo(nent)?',
  '@expo(nent)?/.*',
  '@expo-google-fonts/.*',
  'react-navigation',
  '@react-navigation/.*',
  'color.*',
  'firebase',
  '@firebase',
  'drizzle-orm',
  'zustand',
].join('|')
const shared = {
  transformIgnorePatterns: [`/node_modules/(?!(${transpiled}))`],
  testPathIgnorePatterns: ['/node_modules/', '/dist/', '/e2e/', '/android/'],
}

module.exports = {
  // Firebase's SDK leaves a timer behind when it closes.
  forceExit: true,
  // A busy machine is no mistake.
  testTimeout: 30_000,
  projects: [
    {
      ...shared,
      displayName: 'rules',
      testEnvironment: 'node',
      testMatch: ['**/*.test.ts'],
      transform: {
        '\\.m?[jt]sx?$': [
          'babel-jest',
          { presets: ['babel-preset-expo'], plugins: ['@babel/plugin-transform-dynamic-import'] },
        ],
      },
      setupFiles: ['<rootDir>/cloud/xhr.js'],
      moduleNameMapper: {
        // Under Node there are no folders of an app, as in browsers.
        '/device/files$': '<rootDir>/src/device/files.web.ts',
        // Under Node the SDK would speak gRPC; the local cloud speaks what browsers and phones do.
        '^@firebase/firestore$': '<rootDir>/node_modules/@firebase/firestore/dist/index.cjs.js',
        '^@react-native-async-storage/async-storage$':
          '<rootDir>/node_modules/@react-native-async-storage/async-storage/jest/async-storage-mock.js',
      },
    },
    {
      ...shared,
      displayName: 'screens',
      preset: 'jest-expo/android',
      transform: { '\\.mjs$': 'babel-jest' },
      testMatch: ['**/*.test.tsx'],
      resolver: 'react-native-worklets/jest/resolver.js',
      setupFiles: ['react-native-gesture-handler/jestSetup', '<rootDir>/src/ui/testing.js'],
      moduleNameMapper: {
        '^@react-native-async-storage/async-storage$':
          '<rootDir>/node_modules/@react-native-async-storage/async-storage/jest/async-storage-mock.js',
      },
    },
  ],
}
