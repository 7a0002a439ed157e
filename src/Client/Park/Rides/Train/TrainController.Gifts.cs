namespace Client;

/// <summary>Who rides with somebody can give them another carriage.</summary>
public sealed partial class TrainController
{
    private void ShowGiftButton(bool isShown) { }
}
