namespace Client;

/// <summary>The stick that steers the tank.</summary>
public sealed class UITankVirtualJoystick : SubGameVirtualJoystick;
