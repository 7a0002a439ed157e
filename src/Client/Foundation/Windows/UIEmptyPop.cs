namespace Client;

/// <summary>Nothing to see: it sends the window before it behind the scenes until it is closed again.</summary>
public sealed class UIEmptyPop : UIPopWindow;
