// For every screen test: parts that need a phone or load something later.
jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default)
jest.mock('@expo/vector-icons/MaterialCommunityIcons', () => ({ __esModule: true, default: 'Icon' }))
jest.mock('react-native-share', () => ({ __esModule: true, default: {} }))
jest.mock('expo-notifications', () => ({}))

// A busy machine draws slowly. The library itself can't be loaded before the mocks of each test.
require('@testing-library/react-native/build/config').configure({ asyncUtilTimeout: 10_000 })
