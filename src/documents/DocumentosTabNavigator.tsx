import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { PlanesDePagoScreen } from '../customers/planes/PlanesDePagoScreen'
import { BottomTabs, type IconName } from '../ui'

const Tab = createBottomTabNavigator()

const icons: Record<string, IconName> = { 'Planes de Pago': 'credit-card-clock-outline' }

/** What was sold, bought and moved, and who still owes for it. */
export const DocumentosTabNavigator = () => (
  <Tab.Navigator
    screenOptions={{ headerShown: false }}
    tabBar={(bar) => <BottomTabs {...bar} icons={icons} />}
  >
    <Tab.Screen name="Planes de Pago" component={PlanesDePagoScreen} />
  </Tab.Navigator>
)
