// For every screen test: parts that need a phone or load something later.
jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default)
jest.mock('@expo/vector-icons/MaterialCommunityIcons', () => 'Icon')
