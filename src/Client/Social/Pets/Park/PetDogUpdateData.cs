namespace Client;

/// <summary>Where a dog is and how it moves, as the server knows.</summary>
public sealed class PetDogUpdateData
{
    public Vector3 position;
    public float rotation;
    public float speed;
    public float speedV;
}
