namespace Client;

/// <summary>A toast with festive colours, for example to announce a gift.</summary>
public sealed class ToastGiftText : ToastText;
