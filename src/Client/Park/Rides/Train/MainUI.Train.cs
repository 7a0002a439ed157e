namespace Client;

public sealed partial class MainUI
{
    /// <summary>Offers a gift to whoever shares the carriage; shown by the ride.</summary>
    public Button carriageGiftButton;
}
