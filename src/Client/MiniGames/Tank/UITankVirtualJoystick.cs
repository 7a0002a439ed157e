/*
 * Inherits all its behaviour from SubGameVirtualJoystick and adds only a separate type.
 */
namespace Client;

public sealed class UITankVirtualJoystick : SubGameVirtualJoystick;
