namespace Client;

/// <summary>A toast in festive dress.</summary>
public sealed class ToastGiftText : ToastText;
