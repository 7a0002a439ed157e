namespace Client;

public sealed partial class MainUI
{
    /// <summary>The button for giving the other rider a decorated carriage. It is visible only while two players share a train.</summary>
    public Button carriageGiftButton;
}
