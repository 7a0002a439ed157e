namespace Client;

/// <summary>The window for a puzzle level that was completed.</summary>
public sealed class UIEliminateWin : UIEliminateEnd;
