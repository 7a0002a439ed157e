namespace Client;

/// <summary>A bar above the dog's bowl that shows how full the bowl is.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed class PetFoodTip : AdvanceComponent
{
    public Vector3 tipOffset = new(0, 0.4f, 0);
    public Text m_ProgressTxt;
    public Slider m_Slider;

    private SceneObject? m_DogFoodObj;

    protected override void OnStart()
    {
        m_DogFoodObj = World.FindByName("DogBowl");
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, ShowFillLevel);
        ShowFillLevel();
    }

    protected override void OnAfterFrame()
    {
        if (!PetDataManager.Instance.HasPet || !m_DogFoodObj.IsAlive()) return;
        PetBubble.TryMoveAbove(Object, m_DogFoodObj.Transform.Position + tipOffset, World.Visuals.MainCamera);
        // Hide the bar while the players are playing with the dog or training it.
        var isSeen = SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>() is
        {
            CurrentMode: DefProto.PetHouse.Types.PetModel.PmNormal
        };
        Transform.LocalScale = isSeen ? Vector3.One : Vector3.Zero;
    }

    private void ShowFillLevel()
    {
        if (PetDataManager.Instance.PetHouseInfo is not { } house) return;
        m_ProgressTxt.Value = $"{(int)house.FoodBowl}%";
        m_Slider.Value = (float)house.FoodBowl / 100;
    }
}
