namespace Client;

/// <summary>The parts of the main screen that show what the player's dog needs.</summary>
public sealed partial class MainUI
{
    public UIMainCpPet uIMainCpPet;

    public void AddPetPlayerTip(ParkPetTip tip) => tip.SetParent(playerTipLayer);

    public void ForceUpdateCpPetUI() => uIMainCpPet.PetDogInfoUpdate();
}
